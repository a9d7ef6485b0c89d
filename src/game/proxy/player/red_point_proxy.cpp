#include "game/proxy/player/red_point_proxy.h"

#include "game/proxy/events/limited_activity_proxy.h"
#include "game/version_manager.h"

RedPointProxy::RedPointProxy() {
  addCounter(RedPointType::LIMIT_ACTIVITY, handler(this, &RedPointProxy::getAllLimitRedNum));
  addCounter(RedPointType::ACTIVITY,
             handler(this, [this] { return int(isGiftCodeNew_ && VersionManager::isShowCDKey()); }));
}

void RedPointProxy::resetAttr() {
  for (auto& [type, num] : badges_) num = 0;
  activities_.clear();
  isGiftCodeNew_ = false;
}

void RedPointProxy::addCounter(RedPointType type, const Handler<int()>& number) {
  counters_.emplace(type, number);
  badges_.emplace(type, 0);
}

void RedPointProxy::recount(RedPointType type) {
  int64_t sum = 0;
  for (auto [counter, end] = counters_.equal_range(type); counter != end; ++counter) sum += counter->second();

  int num = asCount(sum);
  int& badgeNum = badges_[type];
  if (num == badgeNum) return;
  badgeNum = num;
  MsgCenter::delaySendNotification(AppEvent::PROXY_REDPOINT_UPDATE);
}

void RedPointProxy::setToolbarRedPonintInfo() {
  for (const auto& [type, num] : badges_) recount(type);
}

void RedPointProxy::setGiftCodeNew(bool isNew) {
  isGiftCodeNew_ = isNew;
  recount(RedPointType::ACTIVITY);
}

void RedPointProxy::setRedPoint(int activityId, int num) {
  int& badgeNum = activities_[activityId];
  if (num == badgeNum) return;
  badgeNum = num;
  recount(RedPointType::LIMIT_ACTIVITY);
  MsgCenter::delaySendNotification(AppEvent::PROXY_REDPOINT_UPDATE);
}

// An activity that can't be opened has no badge.
int RedPointProxy::getRedPointById(int activityId) const {
  const auto& limited = proxy<LimitedActivityProxy>();
  if (!limited.isLimitActivityOpen(activityId)) return 0;
  const bool canOpen = limited.isKnown(*limited.getLimitActivityInfoById(activityId));
  return canOpen ? lookUpOrEmpty(activities_, activityId) : 0;
}

int RedPointProxy::getAllLimitRedNum() const {
  int64_t sum = 0;
  for (const auto& [activityId, num] : activities_) sum += getRedPointById(activityId);
  return asCount(sum);
}
