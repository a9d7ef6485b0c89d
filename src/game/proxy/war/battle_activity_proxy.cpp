#include "game/proxy/war/battle_activity_proxy.h"

#include "framework/look_up.h"
#include "game/proxy/player/red_point_proxy.h"

namespace {

struct ActivityList {
  int rs = 0;
  std::vector<ServerActivityInfo> infos;
  FIELDS(rs, infos)
};
struct ActivitySnapshot {
  std::vector<ServerActivityInfo> serverActivityInfo;
  FIELDS(serverActivityInfo)
};

}  // namespace

BattleActivityProxy::BattleActivityProxy() {
  onGranted<ACTIVITIES_CHANGED>([this](const ActivityList& answer) { updateInfos(answer.infos); });
  proxy<RedPointProxy>().addCounter(RedPointType::LIMIT_ACTIVITY, handler(this, &BattleActivityProxy::sumRedPoints));
}

void BattleActivityProxy::initSyncData(const Message& snapshot) {
  activities_.clear();
  updateInfos(fromSnapshot<ActivitySnapshot>(snapshot).serverActivityInfo);
}

void BattleActivityProxy::resetAttr() { activities_.clear(); }

// An activity that a list leaves out stays as it was.
void BattleActivityProxy::updateInfos(const std::vector<ServerActivityInfo>& infos) {
  for (const ServerActivityInfo& info : infos) activities_[info.activityId] = info;
  MsgCenter::sendNotification(AppEvent::PROXY_BATTLE_ACTIVITY_UPDATE);
  updateRedPoint();
}

void BattleActivityProxy::updateActivityState(int activityId) {
  ServerActivityInfo* info = lookUp(activities_, activityId);
  if (!info) return;
  info->state = ServerActivityInfo::CLOSED;
  MsgCenter::sendNotification(AppEvent::PROXY_BATTLE_ACTIVITY_UPDATE);
  updateRedPoint();
}

const ServerActivityInfo* BattleActivityProxy::getBattleActivityByType(ServerAction kind) const {
  for (const auto& [id, info] : activities_)
    if (info.type == kind) return &info;
  return nullptr;
}

std::vector<ServerActivityInfo> BattleActivityProxy::getLegionFightActivity() const {
  return valuesOf(activities_, [](const ServerActivityInfo& info) { return info.isLegion != 0; });
}

bool BattleActivityProxy::isUnlocked(ServerAction kind) const {
  const ServerActivityInfo* info = getBattleActivityByType(kind);
  return info && info->state != ServerActivityInfo::DISABLED;
}

int BattleActivityProxy::onGetWarlordsWorldState() const {
  const ServerActivityInfo* war = getBattleActivityByType(ServerAction::LEGION_WAR);
  return war ? war->realState : 0;
}

void BattleActivityProxy::setWarlordsWorldState(int state) {
  for (auto& [id, info] : activities_)
    if (info.type == ServerAction::LEGION_WAR) info.realState = state;
  MsgCenter::sendNotification(AppEvent::PROXY_BATTLE_ACTIVITY_UPDATE);
  updateRedPoint();
}

void BattleActivityProxy::updateRedPoint() { proxy<RedPointProxy>().recount(RedPointType::LIMIT_ACTIVITY); }

int BattleActivityProxy::getRedPointNum(int activityId) const {
  const ServerActivityInfo* info = lookUp(activities_, activityId);
  if (!info) return 0;
  if (info->type == ServerAction::LEGION_WAR) return info->realState != 0;

  const auto* countRewards = lookUp(rewardCounters_, info->type);
  int rewards = countRewards ? (*countRewards)() : 0;
  // The imperial war goes on for days: that it is open is no news.
  if (info->type == ServerAction::EMPEROR_CITY) return info->state == ServerActivityInfo::DISABLED ? 0 : rewards;
  if (rewards > 0) return rewards;
  return info->state == ServerActivityInfo::OPEN ? 1 : 0;
}

int BattleActivityProxy::sumRedPoints() const {
  int sum = 0;
  for (const auto& [id, info] : activities_) sum += getRedPointNum(id);
  return sum;
}
