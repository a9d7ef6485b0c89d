#include "game/proxy/war/limit_exp_proxy.h"

#include "framework/config_data_manager.h"
#include "game/proxy/player/red_point_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/war/dungeon_proxy.h"
#include "game/say.h"
#include "game/winnings.h"

namespace {

struct SweepSnapshot {
  std::optional<int> mopptime;
  FIELDS(mopptime)
};

int stageNumber(int stageId) { return ConfigDataManager::find(ConfigData::AdventureEventConfig, stageId).num("sort"); }

}  // namespace

struct LimitExpProxy::SweepAnswer {
  int rs = 0;
  std::vector<RewardItem> rewards;
  FIELDS(rs, rewards)
};
struct LimitExpProxy::SweepTime {
  static constexpr int NONE = -1;
  int rs = 0, moptime = 0;
  FIELDS(rs, moptime)
};

LimitExpProxy::LimitExpProxy() {
  onGranted<GET_STATE>(&LimitExpProxy::onInfo);
  onMessage<GO_BACK>(&LimitExpProxy::onWentBack);
  onMessage<START_SWEEP>(&LimitExpProxy::askStateIfGranted);
  onGranted<STOP_SWEEP>(&LimitExpProxy::onSweepStopped);
  onMessage<GET_SWEEP_TIME>(&LimitExpProxy::onSweepTime);
}

void LimitExpProxy::initSyncData(const Message& snapshot) {
  info_.reset();  // a sweep may have gone on without the client; panels that show the stage ask for it
  isSweepRunning_ = false;
  if (auto seconds = fromSnapshot<SweepSnapshot>(snapshot).mopptime) updateSweep(*seconds);
}

void LimitExpProxy::resetAttr() { info_.reset(); }

// A new day brings fights and returns.
void LimitExpProxy::resetCountSyncData() {
  if (isOpen()) askState();
}

bool LimitExpProxy::isOpen() {
  return DungeonProxy::hasLevelFor(ConfigDataManager::find(ConfigData::AdventureConfig, ADVENTURE));
}

// When a sweep ends by itself, what it has won comes by mail.
void LimitExpProxy::updateSweep(int64_t secondsLeft) {
  const bool isRunning = secondsLeft > 0;
  if (isSweepRunning_ && !isRunning) say(4105);  // 远征扫荡已结束，收获已通过邮件发放
  isSweepRunning_ = isRunning;
  pushRemainTime(sweepKey, secondsLeft, GET_SWEEP_TIME, &LimitExpProxy::askSweepTime);
}

int LimitExpProxy::getStage() const {
  if (!info_) return 1;
  int64_t secondsLeft = getMopRemainTime();
  int best = stageNumber(info_->maxId);
  if (secondsLeft <= 0 || best == 0) return stageNumber(info_->id);
  return int(std::max<int64_t>(1, best - secondsLeft / SECONDS_A_STAGE));
}

void LimitExpProxy::onInfo(const LimitExpInfo& info) {
  if (info.isSweeping()) updateSweep(info.moptime);
  info_ = info;
  if (info.moptime == 0) info_->ismop = 0;  // a sweep counts as over in its last second
  proxy<RoleProxy>().setLimitExpData(info.fightCount, info.backCount);
  proxy<RedPointProxy>().recount(RedPointType::DUNGEON);
  MsgCenter::sendNotification(AppEvent::PROXY_LIMIT_INFO_UPDATE);
}

// Counts one return less until the new state has come.
void LimitExpProxy::onWentBack(const ResultAnswer& answer) {
  if (answer.rs == 0 && info_ && info_->backCount > 0) {
    --info_->backCount;
    MsgCenter::sendNotification(AppEvent::PROXY_LIMIT_INFO_UPDATE);
  }
  askStateIfGranted(answer);
}

void LimitExpProxy::askStateIfGranted(const ResultAnswer& answer) {
  if (answer.rs == 0) askState();
}

void LimitExpProxy::onSweepStopped(const SweepAnswer& answer) {
  isSweepRunning_ = false;  // the player has ended it himself, so updateSweep() needn't tell him
  updateSweep(0);
  askState();
  if (!answer.rewards.empty()) showWinnings(AppEvent::PROXY_LIMIT_SWEEP_REWARDS, answer.rewards, answer.rewards);
}

// Even a refusal ends the countdown: otherwise the countdown would ask again and again, until the client drops the link.
void LimitExpProxy::onSweepTime(const SweepTime& answer) {
  const bool isSweep = answer.rs == 0 && answer.moptime != SweepTime::NONE;  // also one that is just over: 0 seconds
  updateSweep(isSweep ? answer.moptime : 0);
  if (isSweep) askState();
}
