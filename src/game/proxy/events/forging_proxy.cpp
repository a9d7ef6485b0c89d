#include "game/proxy/events/forging_proxy.h"

#include "framework/config_data_manager.h"
#include "game/proxy/player/red_point_proxy.h"

namespace {

struct ForgeRequest {
  int type = 0, activityId = 0;
  FIELDS(type, activityId)
};

}  // namespace

ForgingProxy::ForgingProxy() {
  onNet<230017>([this](const Forged& answer) {
    const int* activityId = subject<int>();
    if (answer.rs != 0 || !activityId) return;
    scores_[*activityId] = answer.jifen;
    if (answer.type == FREE) ++used_[*activityId];
    showFree();
    MsgCenter::sendNotification(AppEvent::PROXY_ACTIVITY_PARTSGOD_GETREWARD, answer);
  });
}

void ForgingProxy::afterInitSyncData(const Message&) {
  used_.clear();
  for (const LimitActivityInfo& info : proxy<ActivityProxy>().getLimitActivityInfo())
    if (info.uitype == ActivityDefine::LIMIT_ACTION_ORDNANCEFORGING_ID) used_[info.activityId] = info.ordnanceTime;
  showFree();
  MsgCenter::sendNotification(AppEvent::PROXY_ACTIVITY_PARTSGOD_SETFREE);
}
void ForgingProxy::resetCountSyncData() {
  for (auto& [activityId, times] : used_) times = 0;
  showFree();
  MsgCenter::sendNotification(AppEvent::PROXY_ACTIVITY_PARTSGOD_SETFREE);
}
void ForgingProxy::resetAttr() {
  BasicProxy::resetAttr();
  used_.clear();
  scores_.clear();
}

int ForgingProxy::getPartsGodFreeTime(int activityId) const {
  const auto& activities = proxy<ActivityProxy>();
  if (!activities.isLimitActivityOpen(activityId)) return 0;
  int effect = activities.getLimitActivityInfoById(activityId)->effectId;
  int free = ConfigDataManager::find(ConfigData::OrdnanceForgingConfig, effect).num("freetime");
  auto used = used_.find(activityId);
  return std::max(0, free - (used == used_.end() ? 0 : used->second));
}
std::optional<int64_t> ForgingProxy::getScore(int activityId) const {
  auto score = scores_.find(activityId);
  return score == scores_.end() ? std::nullopt : std::optional(score->second);
}
bool ForgingProxy::forge(int activityId, Type type) {
  return askAbout<230017>(activityId, ForgeRequest{type, activityId});
}
void ForgingProxy::showFree() {
  for (const auto& [activityId, times] : used_)
    proxy<RedPointProxy>().setRedPoint(activityId, getPartsGodFreeTime(activityId));
}
