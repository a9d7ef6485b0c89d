#include "game/count_down_manager.h"

#include <cmath>
#include <map>

#include "framework/timer_manager.h"
#include "game/game_config.h"
#include "platform/core/clock.h"
#include "platform/core/scheduler.h"
#include "platform/core/until_restart.h"
#include "platform/core/whole.h"

namespace {

struct CountDown {
  int id;
  Handler<void(int)> onTick;
  double end;  // on the server's clock

  int left() const {
    constexpr double rounding = 1e-6;
    constexpr int most = 2'000'000'000;
    return toWhole(std::ceil(end - GameConfig::run().serverTime - rounding), -most, most);
  }
};

struct State : Owner {
  std::map<AnyHandler, CountDown> all;
  int lastId = 0;
  double sinceTick = 0;  // seconds
  // Two values of Clock::secondsAway(): when the server told its time, and when it was last added to serverTime.
  double awayBefore = 0, counted = 0;

  State() { Scheduler::add(handler(this, &State::catchUp)); }

  // The server's time has gone on while the client was away.
  void catchUp() {
    const double away = Clock::secondsAway();
    GameConfig::run().serverTime += away - counted;
    counted = away;
  }

  // Called every second of scaled time: while a battle replay runs faster, several of them make up a real second.
  void onTimer() {
    double passed = 1 / Scheduler::timeScale();
    sinceTick += passed;
    if (sinceTick >= 1) {
      sinceTick -= 1;
      tick();
    }
    // Only after the calls: a countdown's first one carries its full time.
    GameConfig::run().serverTime += passed;
  }

  // Calls may add and remove countdowns; those added begin with the next tick.
  void tick() {
    const int newest = lastId;
    for (auto at = all.begin(); at != all.end();) {
      auto [key, countDown] = *at;
      if (countDown.id <= newest) {
        int left = countDown.left();
        if (left <= 0 || !countDown.onTick) all.erase(at);
        countDown.onTick(left);
      }
      at = all.upper_bound(key);
    }
  }
};
UntilRestart<State> state;

}  // namespace

void CountDownManager::init() {
  setServerTime(double(Clock::now()));
  state->all.clear();
  state->sinceTick = 0;
  TimerManager::add(1000, handler(&*state, &State::onTimer));
}

void CountDownManager::setServerTime(double time) {
  constexpr double last = 253'402'300'799;  // of the year 9999: dates end there
  GameConfig::run().serverTime = std::clamp(time, 0., last);
  state->awayBefore = state->counted = Clock::secondsAway();
}

double CountDownManager::secondsAway() { return Clock::secondsAway() - state->awayBefore; }

bool CountDownManager::isLoginExpired() {
  constexpr int longestSleep = 1800;  // s
  return secondsAway() >= longestSleep;
}

void CountDownManager::add(double seconds, const Handler<void(int)>& onTick) {
  state->all.insert_or_assign(onTick, CountDown{++state->lastId, onTick, GameConfig::run().serverTime + seconds});
}

void CountDownManager::remove(const AnyHandler& onTick) { state->all.erase(onTick); }
