#include "game/proxy/gear/consigliere_proxy.h"

#include "game/modules.h"
#include "game/proxy/city/building_proxy.h"

namespace {

struct AdviserSnapshot {
  std::vector<AdviserInfo> adviserinfos;
  std::vector<RecruitCostInfo> costInfos;
  FIELDS(adviserinfos, costInfos)
};

}  // namespace

void ConsigliereProxy::initSyncData(const Message& snapshot) {
  resetAttr();
  auto login = fromSnapshot<AdviserSnapshot>(snapshot);
  advisers_.update(login.adviserinfos);
  costs_ = std::move(login.costInfos);
}
void ConsigliereProxy::resetAttr() {
  BasicProxy::resetAttr();
  advisers_.clear();
  costs_.clear();
}

bool ConsigliereProxy::getFreeState() const {
  auto isFree = [](const RecruitCostInfo& cost) { return cost.onceprice == 0 || cost.fiveprice == 0; };
  return std::ranges::any_of(costs_, isFree) &&
         proxy<BuildingProxy>().getBuildOpenByModuleName(std::string(Modules::ConsigliereModule.name));
}
