#include "game/proxy/war/limit_exp_proxy.h"

#include "framework/config_data_manager.h"
#include "game/proxy/player/red_point_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/say.h"
#include "game/winnings.h"

namespace {

struct SweepSnapshot {
  std::optional<int> mopptime;
  FIELDS(mopptime)
};

int numberOf(int stage) { return ConfigDataManager::find(ConfigData::AdventureEventConfig, stage).num("sort"); }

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
  onMessage<GO_BACK>(&LimitExpProxy::onBack);
  onMessage<START_SWEEP>(&LimitExpProxy::onChanged);
  onGranted<STOP_SWEEP>(&LimitExpProxy::onStopped);
  onMessage<GET_SWEEP_TIME>(&LimitExpProxy::onSweepTime);
}

void LimitExpProxy::initSyncData(const Message& snapshot) {
  info_.reset();  // a sweep may have gone on without the client; who shows the stage asks for it
  sweeps_ = false;
  if (auto seconds = fromSnapshot<SweepSnapshot>(snapshot).mopptime) setSweep(*seconds);
}

void LimitExpProxy::resetAttr() { info_.reset(); }

// A new day brings fights and returns.
void LimitExpProxy::resetCountSyncData() {
  if (isOpen()) ask();
}

bool LimitExpProxy::isOpen() {
  return proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_level) >=
         ConfigDataManager::find(ConfigData::AdventureConfig, ADVENTURE).num("level");
}

// When a sweep ends by itself, what it has won comes by mail.
void LimitExpProxy::setSweep(int64_t seconds) {
  const bool isRunning = seconds > 0;
  if (sweeps_ && !isRunning) say(4105);  // 远征扫荡已结束，收获已通过邮件发放
  sweeps_ = isRunning;
  pushRemainTime("key_limit_exp", seconds, GET_SWEEP_TIME, &LimitExpProxy::askForEnd);
}

int LimitExpProxy::getStage() const {
  if (!info_) return 1;
  int64_t secondsLeft = getMopRemainTime();
  int best = numberOf(info_->maxId);
  if (secondsLeft <= 0 || best == 0) return numberOf(info_->id);
  return int(std::max<int64_t>(1, best - secondsLeft / SECONDS_A_STAGE));
}

void LimitExpProxy::onInfo(const LimitExpInfo& info) {
  if (info.isSweeping()) setSweep(info.moptime);
  info_ = info;
  if (info.moptime == 0) info_->ismop = 0;  // a sweep counts as over in its last second
  proxy<RoleProxy>().setLimitExpData(info.fightCount, info.backCount);
  proxy<RedPointProxy>().check(RedPointType::DUNGEON);
  MsgCenter::sendNotification(AppEvent::PROXY_LIMIT_INFO_UPDATE);
}

// Counts one return less until the new state has come.
void LimitExpProxy::onBack(const ResultAnswer& answer) {
  if (answer.rs == 0 && info_ && info_->backCount > 0) {
    --info_->backCount;
    MsgCenter::sendNotification(AppEvent::PROXY_LIMIT_INFO_UPDATE);
  }
  onChanged(answer);
}

void LimitExpProxy::onChanged(const ResultAnswer& answer) {
  if (answer.rs == 0) ask();
}

void LimitExpProxy::onStopped(const SweepAnswer& answer) {
  sweeps_ = false;  // he has ended it himself, and gets his rewards now
  setSweep(0);
  ask();
  if (!answer.rewards.empty()) showWinnings(AppEvent::PROXY_LIMIT_SWEEP_REWARDS, answer.rewards, answer.rewards);
}

// Any answer sets the sweep's countdown anew or ends it. So does a refusal, or the same would be asked again until the
// link breaks.
void LimitExpProxy::onSweepTime(const SweepTime& answer) {
  const bool isSweep = answer.rs == 0 && answer.moptime != SweepTime::NONE;  // also one that is just over: 0 seconds
  setSweep(isSweep ? answer.moptime : 0);
  if (isSweep) ask();
}
