#include "game/proxy/events/smash_egg_proxy.h"

#include "framework/config_data_manager.h"
#include "game/proxy/player/role_proxy.h"
#include "game/winnings.h"

namespace {

struct Eggs {
  struct Info {
    int spendTimes = 0, remainTimes = 0;
    FIELDS(spendTimes, remainTimes)
  };
  std::vector<Info> smashEggInfos;
  FIELDS(smashEggInfos)
};
struct SmashRequest {
  int activityId = 0, times = 0;
  FIELDS(activityId, times)
};

int64_t spentToday() { return proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_all_spend_coin); }

}  // namespace

SmashEggProxy::SmashEggProxy() : ActivityRecords(ActivityDefine::LIMIT_SMASHEGG_ID) {
  onMessage<LimitedActivities::BEGUN>([this](const Eggs& begun) {
    if (begun.smashEggInfos.empty()) return;
    serverSpendTimes_ = begun.smashEggInfos[0].spendTimes;
    serverRemainTimes_ = begun.smashEggInfos[0].remainTimes;
    for (auto& [activityId, record] : records_) copyServerCounts(record);
    notifyScreens();
  });

  onGranted<SMASH>([this](const SmashedEggs& answer, const SmashRequest& request) {
    SmashEggRecord& record = editRecord(request.activityId);
    record.spendTimes += request.times;
    record.remainTimes -= request.times;
    notifyScreens();

    SmashedEggs smashed = answer;
    smashed.activityId = request.activityId;
    showWinnings(AppEvent::PROXY_SMASH_EGG_REWARDS, smashed, smashed.rewardList);
  });

  followRole({PlayerPowerDefine::POWER_all_spend_coin});
}

void SmashEggProxy::initSyncData(const Message& snapshot) {
  const auto eggs = fromSnapshot<Eggs>(snapshot).smashEggInfos;
  serverSpendTimes_ = eggs.empty() ? 0 : eggs[0].spendTimes;
  serverRemainTimes_ = eggs.empty() ? 0 : eggs[0].remainTimes;
  ActivityRecords::initSyncData(snapshot);
}

void SmashEggProxy::copyServerCounts(SmashEggRecord& record) const {
  record.spendTimes = serverSpendTimes_;
  record.remainTimes = serverRemainTimes_;
  record.spentBefore = spentToday();
}

void SmashEggProxy::onNewDay(SmashEggRecord& record) const { record = {record.activityId}; }

SmashEggProxy::Numbers SmashEggProxy::getSmashEggNumber(int activityId) const {
  if (!proxy<LimitedActivityProxy>().getLimitActivityInfoById(activityId)) return {};
  Row rules = ConfigDataManager::find(ConfigData::SmashEggConfig, 1);
  const SmashEggRecord& record = recordOf(activityId);
  // The player earns a hammer each time the gold that he has spent today passes a multiple of expendMoney. So gold that
  // was left over after the last hammer counts for the next one.
  int64_t goldPerHammer = std::max(1, rules.num("expendMoney"));
  int64_t earned = std::max<int64_t>(0, spentToday() / goldPerHammer - record.spentBefore / goldPerHammer);
  int eggs = std::max(0, rules.num("numberMax") - record.spendTimes);
  int hammers = int(std::clamp<int64_t>(record.remainTimes + earned, 0, eggs));
  return {hammers, eggs};
}

bool SmashEggProxy::smash(int activityId, int times) { return request<SMASH>(SmashRequest{activityId, times}); }
