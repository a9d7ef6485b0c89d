#include "framework/timer_manager.h"

#include <gtest/gtest.h>

#include "platform/core/scheduler.h"
#include "platform/core/until_restart.h"

namespace {

struct Lamp : Owner {
  void blink() {
    ++blinks;
    if (onBlink) onBlink();
  }
  void set(int n) { blinks = n; }
  int blinks = 0;
  std::function<void()> onBlink;
};

struct TimerManagerTest : testing::Test {
  ~TimerManagerTest() override { resetServices(); }
  void play(int ms) {
    for (; ms > 0; ms -= 10) Scheduler::callDue(0.01);
  }
  Lamp lamp;
};

TEST_F(TimerManagerTest, addingAgainReplacesAndStartsAnew) {
  TimerManager::add(1000, handler(&lamp, &Lamp::blink));
  play(900);
  TimerManager::add(500, handler(&lamp, &Lamp::blink));
  play(490);
  EXPECT_EQ(lamp.blinks, 0);
  play(1010);
  EXPECT_EQ(lamp.blinks, 3);
  TimerManager::add(500, handler(&lamp, &Lamp::blink), 0);
  play(2000);
  EXPECT_EQ(lamp.blinks, 3);
}

TEST_F(TimerManagerTest, lastCallMayStartTheTimerAgain) {
  lamp.onBlink = [&] {
    if (lamp.blinks == 3) TimerManager::addOnce(200, handler(&lamp, &Lamp::blink));
  };
  TimerManager::add(10, handler(&lamp, &Lamp::blink), 3);
  play(220);
  EXPECT_EQ(lamp.blinks, 3);
  play(500);
  EXPECT_EQ(lamp.blinks, 4);
}

TEST_F(TimerManagerTest, callsMayRemoveTheirOwnTimerAndAllOthers) {
  Lamp other;
  TimerManager::add(10, handler(&other, &Lamp::blink));
  lamp.onBlink = [] { TimerManager::finalize(); };
  TimerManager::add(10, handler(&lamp, &Lamp::blink));
  play(100);
  EXPECT_EQ(lamp.blinks, 1);
  EXPECT_EQ(other.blinks, 1);
}

TEST_F(TimerManagerTest, boundValuesArriveAndAreNoPartOfTheName) {
  TimerManager::addOnce(50, handler(&lamp, &Lamp::set, 5));
  TimerManager::addOnce(50, handler(&lamp, &Lamp::set, 6));
  int calls = 0;
  TimerManager::addOnce(50, handler([&] { ++calls; }));
  TimerManager::addOnce(50, handler([&] { ++calls; }));
  play(100);
  EXPECT_EQ(lamp.blinks, 6);
  EXPECT_EQ(calls, 2);
  TimerManager::addOnce(50, handler(&lamp, &Lamp::set, 7));
  TimerManager::remove(handler(&lamp, &Lamp::set));
  play(100);
  EXPECT_EQ(lamp.blinks, 6);
}

TEST_F(TimerManagerTest, endsWithItsOwner) {
  Lamp gone;
  TimerManager::add(10, handler(&gone, &Lamp::blink));
  gone.endCalls();
  play(50);
  EXPECT_EQ(gone.blinks, 0);
}

}  // namespace
