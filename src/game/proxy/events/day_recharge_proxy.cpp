#include "game/proxy/events/day_recharge_proxy.h"

#include "framework/config_data_manager.h"
#include "game/proxy/player/red_point_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/say.h"
#include "game/words.h"

namespace {

struct Lists {
  std::vector<DayRechargeInfo> continuousRechargeInfo;
  FIELDS(continuousRechargeInfo)
};
struct TakeRequest {
  int activityId = 0;
  std::vector<int> getRewardId;
  FIELDS(activityId, getRewardId)
};
struct Taken {
  int rs = 0;
  std::vector<int> getRewardId;
  FIELDS(rs, getRewardId)
};

}  // namespace

DayRechargeProxy::DayRechargeProxy() {
  MsgCenter::addEventListener(AppEvent::PROXY_UPDATE_ROLE_INFO, handler(this, &DayRechargeProxy::onRoleChanged));
  MsgCenter::addEventListener(AppEvent::PROXY_UPDATE_LIMIT, handler(this, &DayRechargeProxy::countToday));

  onMessage<LimitedActivities::BEGUN>([this](const Lists& begun) {
    setInfo(begun.continuousRechargeInfo);
    countToday();
  });

  onGranted<CATCH_UP>([this] {
    say(230381);  // 补签成功
    for (int day = 1; day < info_.nowDay; ++day)
      if (!isCharged(day)) info_.day.push_back(day);
    notifyScreens();
  });

  onGranted<TAKE_REWARDS>([this](const Taken& answer) {
    say(Words::received);
    info_.hasgetId.insert(info_.hasgetId.end(), answer.getRewardId.begin(), answer.getRewardId.end());
    notifyScreens();
  });
}

void DayRechargeProxy::initSyncData(const Message& snapshot) {
  info_ = {};
  setInfo(fromSnapshot<Lists>(snapshot).continuousRechargeInfo);
}

void DayRechargeProxy::resetCountSyncData() {
  if (info_.nowDay == 0) return;
  info_.nowDay = std::min(info_.nowDay + 1, DAYS);
  notifyScreens();
}

void DayRechargeProxy::resetAttr() { info_ = {}; }

void DayRechargeProxy::setInfo(const std::vector<DayRechargeInfo>& infos) {
  if (infos.empty()) return;
  info_ = infos[0];
  info_.nowDay = std::clamp(info_.nowDay, 0, DAYS);
}

const LimitActivityInfo* DayRechargeProxy::activity() {
  return proxy<LimitedActivityProxy>().getLimitActivityDataByUitype(ActivityDefine::LIMIT_DAYRECHARGE_ID);
}

Row DayRechargeProxy::rules() {
  return activity() ? proxy<LimitedActivityProxy>().getRules(activity()->activityId) : Row();
}

std::vector<Row> DayRechargeProxy::rewards() {
  if (!activity()) return {};
  return ConfigDataManager::filter(ConfigData::DayRewardConfig, {{"rewardGroup", activity()->effectId}});
}

int64_t DayRechargeProxy::rechargedToday() {
  return proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_today_charge);
}

// After a login and at the beginning of a day, the change names no attributes: any may have changed.
void DayRechargeProxy::onRoleChanged(const RoleInfoChange& change) {
  if (change.mayConcern(PlayerPowerDefine::POWER_today_charge)) countToday();
}

// Today counts as soon as enough was recharged. The server tells of the recharge, but not that the day counts by now.
void DayRechargeProxy::countToday() {
  Row rule = rules();
  const bool isEnough = rule && rechargedToday() >= rule.num("rechargeLimit");
  if (isEnough && info_.nowDay > 0 && !isCharged(info_.nowDay)) info_.day.push_back(info_.nowDay);
  notifyScreens();
}

void DayRechargeProxy::notifyScreens() {
  if (const LimitActivityInfo* running = activity()) {
    const auto ready = std::ranges::count_if(rewards(), [this](const Row& reward) { return isReady(reward); });
    proxy<RedPointProxy>().setRedPoint(running->activityId, int(ready));
  }
  MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_ACTVIEW_DAYRECHARGE);
}

int DayRechargeProxy::getMissedDays() const {
  int missed = 0;
  for (int day = 1; day < info_.nowDay; ++day)
    if (!isCharged(day)) ++missed;
  return missed;
}

int64_t DayRechargeProxy::getCatchUpPrice() const {
  return int64_t(std::max(1, getMissedDays())) * rules().num("retroactivePrice");
}

bool DayRechargeProxy::catchUp() { return activity() && request<CATCH_UP>(WhichActivity{activity()->activityId}); }

// Though nothing is paid, this waits for the last answer, as requestFree() wouldn't: a reward that is being taken singly
// could also be among those that are taken together.
bool DayRechargeProxy::take(const std::vector<int>& rewards) {
  return activity() && request<TAKE_REWARDS>(TakeRequest{activity()->activityId, rewards});
}
