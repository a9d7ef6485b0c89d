#include "game/proxy/events/activity_proxy.h"

#include "framework/config_data_manager.h"
#include "game/game_config.h"
#include "game/proxy/player/red_point_proxy.h"

namespace {

struct ActivitySnapshot {
  std::vector<ActivityInfo> activitys;
  std::vector<LimitActivityInfo> limitActivitys;
  ChargeCardOpenInfo chargeCardOpenInfo;
  FIELDS(activitys, limitActivitys, chargeCardOpenInfo)
};

int rewardsOf(const ActivityInfo& activity) {
  return int(std::ranges::count(activity.buttons, ActivityInfo::Button::REWARD, &ActivityInfo::Button::type));
}
bool isWeekCard(int id) { return ConfigDataManager::find(ConfigData::ChargeCardConfig, id).num("cardType") == 1; }

}  // namespace

ActivityProxy::ActivityProxy() {
  proxy<RedPointProxy>().count(RedPointType::ACTIVITY, handler(this, &ActivityProxy::activityRedPoint));
  proxy<RedPointProxy>().count(RedPointType::LEGION_REWARD, handler(this, [this] {
                                 const ActivityInfo* gift = getDataByCondition(ActivityInfo::LEGION_JOIN_CONDITION);
                                 return gift ? rewardsOf(*gift) : 0;
                               }));
}

void ActivityProxy::initSyncData(const Message& snapshot) {
  BasicProxy::initSyncData(snapshot);
  auto all = fromSnapshot<ActivitySnapshot>(snapshot);
  activities_ = std::move(all.activitys);
  limited_ = std::move(all.limitActivitys);
  cards_ = std::move(all.chargeCardOpenInfo);
}
void ActivityProxy::resetAttr() {
  BasicProxy::resetAttr();
  activities_.clear();
  limited_.clear();
  cards_ = {};
}

const ActivityInfo* ActivityProxy::getDataByCondition(int conditiontype) const {
  auto found = std::ranges::find(activities_, conditiontype, &ActivityInfo::conditiontype);
  return found != activities_.end() ? &*found : nullptr;
}
bool ActivityProxy::isWeekCardOpen() const { return std::ranges::any_of(cards_.id, isWeekCard); }
const ChargeCardInfo* ActivityProxy::getWeekCardInfo() const {
  auto found = std::ranges::find_if(cards_.chargeCardInfo, isWeekCard, &ChargeCardInfo::id);
  return found != cards_.chargeCardInfo.end() ? &*found : nullptr;
}

const LimitActivityInfo* ActivityProxy::getLimitActivityDataByUitype(int uitype) const {
  auto found = std::ranges::find(limited_, uitype, &LimitActivityInfo::uitype);
  return found != limited_.end() ? &*found : nullptr;
}

bool ActivityProxy::isLimitActivityOpen(int activityId) const {
  auto found = std::ranges::find(limited_, activityId, &LimitActivityInfo::activityId);
  return found != limited_.end() && GameConfig::run().serverTime < double(found->endTime);
}

int ActivityProxy::activityRedPoint() const {
  constexpr int withoutButtons = 2;  // its screen shows none
  int num = 0;
  for (const ActivityInfo& activity : activities_) {
    if (activity.reveal != 0) continue;
    num += int(std::ranges::count(activity.effectInfos, 1, &ActivityInfo::Effect::iscanget));
    if (activity.uitype != withoutButtons) num += rewardsOf(activity);
  }
  return num;
}
