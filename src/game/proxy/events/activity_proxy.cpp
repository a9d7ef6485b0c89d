#include "game/proxy/events/activity_proxy.h"

#include "game/game_config.h"
#include "game/proxy/player/red_point_proxy.h"

namespace {

struct ActivitySnapshot {
  std::vector<ActivityInfo> activitys;
  std::vector<LimitActivityInfo> limitActivitys;
  FIELDS(activitys, limitActivitys)
};

}  // namespace

ActivityProxy::ActivityProxy() {
  proxy<RedPointProxy>().count(RedPointType::ACTIVITY, handler(this, &ActivityProxy::activityRedPoint));
}

void ActivityProxy::initSyncData(const Message& snapshot) {
  BasicProxy::initSyncData(snapshot);
  auto all = fromSnapshot<ActivitySnapshot>(snapshot);
  activities_ = std::move(all.activitys);
  limited_ = std::move(all.limitActivitys);
}
void ActivityProxy::resetAttr() {
  BasicProxy::resetAttr();
  activities_.clear();
  limited_.clear();
}

const LimitActivityInfo* ActivityProxy::getLimitActivityDataByUitype(int uitype) const {
  auto found = std::ranges::find(limited_, uitype, &LimitActivityInfo::uitype);
  return found != limited_.end() ? &*found : nullptr;
}

bool ActivityProxy::isLimitActivityOpen(int activityId) const {
  auto found = std::ranges::find(limited_, activityId, &LimitActivityInfo::activityId);
  return found != limited_.end() && GameConfig::run().serverTime < double(found->endTime);
}

std::optional<int> ActivityProxy::getEffectValue(int effecttype) const {
  for (const ActivityInfo& activity : activities_)
    for (const ActivityInfo::Effect& effect : activity.effectInfos)
      if (effect.effecttype == effecttype) return effect.effect;
  return {};
}

int ActivityProxy::activityRedPoint() const {
  constexpr int withoutButtons = 2;  // its screen shows none
  int num = 0;
  for (const ActivityInfo& activity : activities_) {
    if (activity.reveal != 0) continue;
    num += int(std::ranges::count(activity.effectInfos, 1, &ActivityInfo::Effect::iscanget));
    if (activity.uitype != withoutButtons)
      num += int(std::ranges::count(activity.buttons, ActivityInfo::Button::REWARD, &ActivityInfo::Button::type));
  }
  return num;
}
