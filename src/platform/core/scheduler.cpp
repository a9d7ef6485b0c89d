#include "platform/core/scheduler.h"

#include <algorithm>
#include <deque>

#include "platform/core/clock.h"
#include "platform/core/until_restart.h"

namespace {
struct Entry {
  Scheduler::Id id;
  Scheduler::Call call;
  double every, passed = 0;  // scaled seconds
  uint64_t frame;            // in which it was added, 0 = between frames
  bool isRemoved = false;
};
struct State {
  std::deque<Entry> all;  // ids rise; entries stay in place while calls add further ones
  uint64_t frame = 0;
  double scale = 1;
  bool isInFrame = false;

  Entry* find(Scheduler::Id id) {
    auto e = std::lower_bound(all.begin(), all.end(), id, [](const Entry& a, Scheduler::Id b) { return a.id < b; });
    return e != all.end() && e->id == id && !e->isRemoved ? &*e : nullptr;
  }
};
UntilRestart<State> state;
Scheduler::Id lastId = 0;  // never given twice: an owner that outlives a restart must not remove a newer schedule
}  // namespace

Scheduler::Id Scheduler::add(const Call& call, double seconds) {
  ++lastId;
  state->all.push_back({lastId, call, seconds, 0, state->isInFrame ? state->frame : 0});
  return lastId;
}

void Scheduler::remove(Id id) {
  if (Entry* e = state->find(id)) e->isRemoved = true;
}

void Scheduler::beginFrame() {
  if (state->isInFrame) return;
  state->isInFrame = true;
  Clock::beginFrame();
  ++state->frame;
}

void Scheduler::callDue(double realSeconds) {
  State& schedule = *state;
  beginFrame();  // the main loop has called this already, unless another app was in front when the frame began

  for (size_t i = 0; i < schedule.all.size(); ++i) {
    Entry& entry = schedule.all[i];
    if (entry.isRemoved || entry.frame == schedule.frame) continue;
    entry.passed += realSeconds * schedule.scale;
    constexpr double roundingError = 1e-9;
    if (entry.passed + roundingError < entry.every) continue;
    float passed = float(entry.passed);
    // The time that is left over counts for the next call, so that 10 ms stay 10 ms on average. After a frame that
    // would have had room for several calls, it is dropped.
    const bool isShortFrame = entry.every > 0 && entry.passed < 2 * entry.every;
    entry.passed = isShortFrame ? entry.passed - entry.every : 0;
    entry.call(passed);
  }

  schedule.isInFrame = false;
  std::erase_if(schedule.all, [](const Entry& e) { return e.isRemoved || !e.call.alive(); });
}

double Scheduler::timeScale() { return state->scale; }
void Scheduler::setTimeScale(double scale) { state->scale = scale; }
