#include "game/proxy/gear/consigliere_proxy.h"

#include "framework/config_data_manager.h"
#include "game/modules.h"
#include "game/proxy/army/troop_power_proxy.h"
#include "game/proxy/city/building_proxy.h"
#include "game/proxy/player/role_proxy.h"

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

std::vector<AdviserInfo> ConsigliereProxy::getFreeInfos() const {
  std::vector<AdviserInfo> free;
  for (const auto& [id, adviser] : getAdvisers())
    if (adviser.pos == 0) free.push_back(adviser);
  std::ranges::stable_sort(free, {}, [](const AdviserInfo& one) { return getDataById(one.typeId).num("sort"); });
  return free;
}
void ConsigliereProxy::onNewInfoResp(const std::vector<AdviserInfo>& infos) {
  advisers_.update(infos);
  proxy<TroopPowerProxy>().soldierMaxFightChange();
}

bool ConsigliereProxy::getFreeState() const {
  auto isFree = [](const RecruitCostInfo& cost) { return cost.onceprice == 0 || cost.fiveprice == 0; };
  return std::ranges::any_of(costs_, isFree) &&
         proxy<BuildingProxy>().getBuildOpenByModuleName(std::string(Modules::ConsigliereModule.name));
}

Row ConsigliereProxy::getDataById(int typeId) { return ConfigDataManager::find(ConfigData::CounsellorConfig, typeId); }
Row ConsigliereProxy::getLevelRow(int typeId, int lv) {
  if (Row row = ConfigDataManager::find(ConfigData::CounsellorLvupConfig, {{"CounsellorID", typeId}, {"lv", lv}}))
    return row;
  return getDataById(typeId);
}

int ConsigliereProxy::getAdviserCommand(Id id) const {
  const AdviserInfo* adviser = getInfoById(id);
  return adviser ? getAdviserCommand(adviser->typeId, adviser->lv) : 0;
}
int ConsigliereProxy::getAdviserFirstnum(Id id) const {
  const AdviserInfo* adviser = getInfoById(id);
  return adviser ? getLevelRow(adviser->typeId, adviser->lv).num("firstnum") : 0;
}

Id ConsigliereProxy::getMaxConsu() const {
  constexpr int levelNeeded = 24;
  if (proxy<RoleProxy>().getRoleAttrInt(PlayerPowerDefine::POWER_level) < levelNeeded) return {};
  Id best;
  int highest = 0;
  for (const auto& [id, adviser] : getAdvisers()) {
    int rank = adviser.pos == 0 ? getLevelRow(adviser.typeId, adviser.lv).num("fightrank") : 0;
    if (rank > highest) best = id, highest = rank;
  }
  return best;
}

double ConsigliereProxy::getAdviserFight(Id id) const {
  using Power = PlayerPowerDefine;
  static const std::map<int, double> weights{
      {Power::POWER_hpMax, 0.1},      {Power::POWER_atk, 2.04},      {Power::POWER_hitRate, 0.01},
      {Power::POWER_dodgeRate, 0.01}, {Power::POWER_critRate, 0.01}, {Power::POWER_defRate, 0.01},
      {Power::POWER_hpMaxRate, 0.08}, {Power::POWER_atkRate, 0.08},  {Power::POWER_critdam, 0.01},
      {Power::POWER_tenacity, 0.01},
  };
  const AdviserInfo* adviser = getInfoById(id);
  if (!adviser) return 0;
  double sum = 0;
  for (const auto& [attribute, value] : getLevelRow(adviser->typeId, adviser->lv).cells<AttrCell>("property")) {
    auto weight = weights.find(attribute);
    sum += double(value) * (weight == weights.end() ? 1 : weight->second);
  }
  return sum * double(proxy<RoleProxy>().getRoleAttrInt(Power::POWER_command) + getAdviserCommand(id));
}
