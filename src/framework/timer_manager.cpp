#include "framework/timer_manager.h"

#include <map>

#include "platform/core/cause.h"
#include "platform/core/scheduler.h"
#include "platform/core/until_restart.h"

namespace {

struct Timer {
  Handler<void()> call;
  int callsLeft;  // below 0: without end
  Scheduler::Id schedule;
  Cause cause;  // the tap or answer that started the timer, if it calls only once and soon
};

struct State : Owner {
  std::map<AnyHandler, Timer> timers;

  void fire(const AnyHandler& key) {
    auto found = timers.find(key);  // always there: its schedule ends with it
    Timer& timer = found->second;
    Handler<void()> call = timer.call;
    ScopedCause cause(timer.cause);
    if (timer.callsLeft > 0) --timer.callsLeft;
    if (!call.alive() || timer.callsLeft == 0) {
      // The timer is gone before its last call, so that the call may add the same timer again.
      Scheduler::remove(timer.schedule);
      timers.erase(found);
    }
    call();
  }
};
UntilRestart<State> state;

}  // namespace

void TimerManager::add(double ms, const Handler<void()>& call, int count) {
  remove(call);
  if (count == 0 || !call) return;
  constexpr double latest = 3000;  // a later call no longer counts as the player's doing
  const bool isFollowUp = count == 1 && ms <= latest;
  Scheduler::Id schedule = Scheduler::add(handler(&*state, &State::fire, AnyHandler(call)), ms / 1000);
  state->timers.emplace(call, Timer{call, count, schedule, isFollowUp ? Cause::now() : Cause{}});
}

void TimerManager::remove(const AnyHandler& call) {
  auto found = state->timers.find(call);
  if (found == state->timers.end()) return;
  Scheduler::remove(found->second.schedule);
  state->timers.erase(found);
}

void TimerManager::finalize() {
  for (const auto& [key, timer] : state->timers) Scheduler::remove(timer.schedule);
  state->timers.clear();
}
