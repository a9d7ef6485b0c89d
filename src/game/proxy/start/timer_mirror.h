// The server's timers, counted down for a server within the client (game/local_server.h), which is launched with a
// login's snapshot and timers, and told when one of them has run down. Without such a server nothing is kept.
#pragma once
#include "game/proxy/basic_proxy.h"
#include "game/timer_define.h"

namespace AppEvent {
inline constexpr Event<> TIME_AUTO_UPGRATE;  // the server has told how long automatic building goes on
}  // namespace AppEvent

class TimerMirror final : public BasicProxy {
 public:
  TimerMirror();
  void initSyncData(const Message& snapshot) override;
  void resetAttr() override;
  void update() override;

  int64_t getRemainTime(int bigtype, int smalltype, int othertype) const;  // seconds; 0: no such timer runs

 private:
  void onSysTimeResp(const TimeList& list);

  Message snapshot_;  // of a login whose timers have yet to come
  // When each timer ends, by its three types.
  std::map<std::tuple<int, int, int>, int64_t> ends_;
};
