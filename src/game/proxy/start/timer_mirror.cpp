#include "game/proxy/start/timer_mirror.h"

#include "framework/look_up.h"
#include "game/local_server.h"
#include "platform/core/clock.h"

namespace {

bool isWhole(const TimeList& list) { return !list.fromClient && !list.fromSysServer; }

// Whether all timers of the kind are in the list: what it lacks has then ended. The local server counts the buildings'
// timers itself (fromClient) and leaves them out of the game server's lists (fromSysServer), unless automatic building
// runs.
bool tellsOf(const TimeList& list, int kind) {
  if (isWhole(list)) return true;
  if (list.fromClient) return TimerDefine::isOfBuilding(kind);
  return !TimerDefine::isOfBuilding(kind) || list.isAutoLeveling;
}

}  // namespace

TimerMirror::TimerMirror() { onMessage<NetChannel::TIMERS>(&TimerMirror::onSysTimeResp); }

void TimerMirror::initSyncData(const Message& snapshot) {
  ends_.clear();
  if (LocalServer::current()) snapshot_ = snapshot;
}

void TimerMirror::resetAttr() {
  ends_.clear();
  snapshot_ = {};
}

void TimerMirror::onSysTimeResp(const TimeList& list) {
  LocalServer* local = LocalServer::current();
  if (!local) return;

  const auto endsBefore = ends_;
  std::erase_if(ends_, [&list](const auto& timer) { return tellsOf(list, std::get<0>(timer.first)); });
  for (const TimeInfo& info : list.timeInfos) {
    const bool isCounted = info.isReset != 1;
    const bool isAutoBuild = info.bigtype == TimerDefine::BUILD_AUTO_LEVLE_UP;
    const bool isOfThisList = tellsOf(list, info.bigtype) || isAutoBuild;  // both lists have automatic building
    if (!isCounted || !isOfThisList) continue;
    ends_[{info.bigtype, info.smalltype, info.othertype}] = Clock::now() + info.remainTime;
    if (isAutoBuild) MsgCenter::sendNotification(AppEvent::TIME_AUTO_UPGRATE);
  }

  if (!isWhole(list)) return;
  if (snapshot_) {
    const Message snapshot = std::exchange(snapshot_, {});
    return local->launch(snapshot, Message::of(Schemas::typeName(NetChannel::TIMERS, Way::S2C), list));
  }

  // Whether the game server is done with something that the local one still waits for.
  auto isGone = [this](const auto& timer) {
    return TimerDefine::isOfBuilding(std::get<0>(timer.first)) && !ends_.contains(timer.first);
  };
  if (std::ranges::any_of(endsBefore, isGone)) local->onTrigger30000();
}

void TimerMirror::update() {
  auto isOver = [now = Clock::now()](const auto& timer) { return timer.second <= now; };
  const auto numOver = std::erase_if(ends_, isOver);
  if (numOver == 0) return;
  if (LocalServer* local = LocalServer::current()) local->onTrigger30000();
}

int64_t TimerMirror::getRemainTime(int bigtype, int smalltype, int othertype) const {
  return std::max<int64_t>(0, lookUpOrEmpty(ends_, {bigtype, smalltype, othertype}) - Clock::now());
}
