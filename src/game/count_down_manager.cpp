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
  std::map<AnyHandler, CountDown> countDowns;
  int lastId = 0;
  double sinceTick = 0;  // seconds
  // Clock::secondsAway() when the server told its time, and that part of it which serverTime contains already.
  double awayAtServerTime = 0, awayCounted = 0;

  State() { Scheduler::add(handler(this, &State::catchUp)); }

  // The server's time has gone on while the client was away.
  void catchUp() {
    const double away = Clock::secondsAway();
    GameConfig::run().serverTime += away - awayCounted;
    awayCounted = away;
  }

  // Called every second of scaled time: while a battle replay runs faster, several of them make up a real second.
  void onTimer() {
    double passed = 1 / Scheduler::timeScale();
    sinceTick += passed;
    if (sinceTick >= 1) {
      sinceTick -= 1;
      tick();
    }
    // The time moves on only after the calls, as a countdown's first call carries its full time.
    GameConfig::run().serverTime += passed;
  }

  // Calls may add and remove countdowns; those added begin with the next tick.
  void tick() {
    const int newest = lastId;
    for (auto at = countDowns.begin(); at != countDowns.end();) {
      auto [key, countDown] = *at;
      if (countDown.id <= newest) {
        int left = countDown.left();
        if (left <= 0 || !countDown.onTick) countDowns.erase(at);
        countDown.onTick(left);
      }
      at = countDowns.upper_bound(key);
    }
  }
};
UntilRestart<State> state;

}  // namespace

void CountDownManager::init() {
  setServerTime(double(Clock::now()));
  state->countDowns.clear();
  state->sinceTick = 0;
  TimerManager::add(1000, handler(&*state, &State::onTimer));
}

void CountDownManager::setServerTime(double time) {
  constexpr double last = 253'402'300'799;  // of the year 9999: dates end there
  GameConfig::run().serverTime = std::clamp(time, 0., last);
  state->awayAtServerTime = state->awayCounted = Clock::secondsAway();
}

double CountDownManager::secondsAway() { return Clock::secondsAway() - state->awayAtServerTime; }

bool CountDownManager::isLoginExpired() {
  constexpr int longestSleep = 1800;  // s
  return secondsAway() >= longestSleep;
}

void CountDownManager::add(double seconds, const Handler<void(int)>& onTick) {
  ++state->lastId;
  state->countDowns.insert_or_assign(onTick, CountDown{state->lastId, onTick, GameConfig::run().serverTime + seconds});
}

void CountDownManager::remove(const AnyHandler& onTick) { state->countDowns.erase(onTick); }
