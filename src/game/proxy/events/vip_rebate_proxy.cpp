#include "game/proxy/events/vip_rebate_proxy.h"

#include "framework/config_data_manager.h"

namespace {

struct Lists {
  std::vector<VipRebateInfo> vipgoInfoData;
  FIELDS(vipgoInfoData)
};
struct Recharged {
  int num = 0, allnum = 0;
  FIELDS(num, allnum)
};
struct Request {
  int id = 0, activtyid = 0;
  FIELDS(id, activtyid)
};
struct Taken {
  int rs = 0;
  std::optional<VipRebateTier> info;
  std::optional<int> allnumGet;
  FIELDS(rs, info, allnumGet)
};

}  // namespace

VipRebateProxy::VipRebateProxy()
    : ActivityRecords(ActivityDefine::ACTIVITY_CONDITION_VIP_GO_TYPE, &Lists::vipgoInfoData) {
  onMessage<RECHARGED>([this](const Recharged& push) {
    for (auto& [activityId, info] : records_) {
      info.num = push.num;
      info.allnum = push.allnum;
    }
    notifyScreens();
  });

  onGranted<TAKE_REBATE>([this](const Taken& answer, int activityId) {
    VipRebateInfo& record = editRecord(activityId);
    auto* tier = answer.info ? lookUp(record.vipgoinfo, answer.info->effctid, &VipRebateTier::effctid) : nullptr;
    if (tier) {
      tier->isGet = answer.info->isGet;
    } else if (answer.allnumGet) {
      record.allnumGet = *answer.allnumGet;
    }
    notifyScreens();
  });
}

Row VipRebateProxy::totalTier() {
  constexpr int total = 102;
  return ConfigDataManager::find(ConfigData::VipGoConfig, {{"type", total}});
}

bool VipRebateProxy::take(int activityId, int tier) {
  return requestFreeWithContext<TAKE_REBATE>(activityId, Request{tier, activityId});
}

void VipRebateProxy::onNewDay(VipRebateInfo& info) const {
  info.num = 0;
  for (VipRebateTier& tier : info.vipgoinfo) tier.isGet = 0;
}

int VipRebateProxy::badge(const VipRebateInfo& info) const {
  auto isReady = [&info](const VipRebateTier& tier) {
    Row row = ConfigDataManager::find(ConfigData::VipGoConfig, tier.effctid);
    return row && tier.isGet == 0 && info.num >= row.num("charge");
  };
  Row total = totalTier();
  const bool isTotalReady = total && info.allnumGet == 0 && info.allnum >= total.num("charge");
  return int(std::ranges::count_if(info.vipgoinfo, isReady)) + isTotalReady;
}
