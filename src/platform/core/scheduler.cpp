#include "platform/core/scheduler.h"

#include <algorithm>
#include <deque>
#include <utility>

#include "platform/core/clock.h"
#include "platform/core/until_restart.h"

namespace {
struct Entry {
  Scheduler::Id id;
  Scheduler::Call call;
  double every, passed = 0;  // scaled seconds
  uint64_t frame;            // in which it was added, 0 = between frames
  bool gone = false;
};
struct State {
  std::deque<Entry> all;  // ids rise; entries stay in place while calls add further ones
  uint64_t frame = 0;
  double scale = 1;
  bool isInFrame = false;

  Entry* find(Scheduler::Id id) {
    auto e = std::lower_bound(all.begin(), all.end(), id, [](const Entry& a, Scheduler::Id b) { return a.id < b; });
    return e != all.end() && e->id == id && !e->gone ? &*e : nullptr;
  }
};
UntilRestart<State> state;
Scheduler::Id last = 0;  // never given twice: an owner that outlives a restart must not remove a newer schedule
}  // namespace

Scheduler::Id Scheduler::add(const Call& call, double seconds) {
  state->all.push_back({++last, call, seconds, 0, state->isInFrame ? state->frame : 0});
  return last;
}

void Scheduler::remove(Id id) {
  if (Entry* e = state->find(id)) e->gone = true;
}

void Scheduler::beginFrame() {
  if (std::exchange(state->isInFrame, true)) return;
  Clock::beginFrame();
  ++state->frame;
}

void Scheduler::callDue(double realSeconds) {
  State& schedule = *state;
  beginFrame();  // the main loop has left this out if the phone showed another app until now

  for (size_t i = 0; i < schedule.all.size(); ++i) {
    Entry& entry = schedule.all[i];
    if (entry.gone || entry.frame == schedule.frame) continue;
    entry.passed += realSeconds * schedule.scale;
    constexpr double roundingError = 1e-9;
    if (entry.passed + roundingError < entry.every) continue;
    float passed = float(entry.passed);
    // The rest of a long frame is dropped, that of a short one kept, so that 10 ms stay 10 ms on average.
    entry.passed = entry.every > 0 && entry.passed < 2 * entry.every ? entry.passed - entry.every : 0;
    entry.call(passed);
  }

  schedule.isInFrame = false;
  std::erase_if(schedule.all, [](const Entry& e) { return e.gone || !e.call.alive(); });
}

double Scheduler::timeScale() { return state->scale; }
void Scheduler::setTimeScale(double scale) { state->scale = scale; }
