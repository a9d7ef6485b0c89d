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
  void setBlinks(int count) { blinks = count; }

  int blinks = 0;
  std::function<void()> onBlink;
};

struct TimerManagerTest : testing::Test {
  ~TimerManagerTest() override { resetServices(); }

  void passMilliseconds(int duration) {
    for (int left = duration; left > 0; left -= 10) Scheduler::callDue(0.01);
  }

  Lamp lamp;
};

TEST_F(TimerManagerTest, addingAgainReplacesAndStartsAnew) {
  TimerManager::add(1000, handler(&lamp, &Lamp::blink));
  passMilliseconds(900);
  TimerManager::add(500, handler(&lamp, &Lamp::blink));
  passMilliseconds(490);
  EXPECT_EQ(lamp.blinks, 0);
  passMilliseconds(1010);
  EXPECT_EQ(lamp.blinks, 3);

  constexpr int noCall = 0;
  TimerManager::add(500, handler(&lamp, &Lamp::blink), noCall);
  passMilliseconds(2000);
  EXPECT_EQ(lamp.blinks, 3);
}

TEST_F(TimerManagerTest, lastCallMayStartTheTimerAgain) {
  lamp.onBlink = [&] {
    if (lamp.blinks == 3) TimerManager::addOnce(200, handler(&lamp, &Lamp::blink));
  };
  TimerManager::add(10, handler(&lamp, &Lamp::blink), 3);

  passMilliseconds(220);
  EXPECT_EQ(lamp.blinks, 3);
  passMilliseconds(500);
  EXPECT_EQ(lamp.blinks, 4);
}

TEST_F(TimerManagerTest, callsMayRemoveTheirOwnTimerAndAllOthers) {
  Lamp other;
  TimerManager::add(10, handler(&other, &Lamp::blink));
  lamp.onBlink = [] { TimerManager::finalize(); };
  TimerManager::add(10, handler(&lamp, &Lamp::blink));

  passMilliseconds(100);
  EXPECT_EQ(lamp.blinks, 1);
  EXPECT_EQ(other.blinks, 1);
}

TEST_F(TimerManagerTest, boundValuesArriveAndAreNoPartOfTheName) {
  TimerManager::addOnce(50, handler(&lamp, &Lamp::setBlinks, 5));
  TimerManager::addOnce(50, handler(&lamp, &Lamp::setBlinks, 6));
  int lambdaCalls = 0;
  TimerManager::addOnce(50, handler([&] { ++lambdaCalls; }));
  TimerManager::addOnce(50, handler([&] { ++lambdaCalls; }));
  passMilliseconds(100);
  EXPECT_EQ(lamp.blinks, 6);
  EXPECT_EQ(lambdaCalls, 2);

  TimerManager::addOnce(50, handler(&lamp, &Lamp::setBlinks, 7));
  TimerManager::remove(handler(&lamp, &Lamp::setBlinks));
  passMilliseconds(100);
  EXPECT_EQ(lamp.blinks, 6);
}

TEST_F(TimerManagerTest, endsWithItsOwner) {
  Lamp gone;
  TimerManager::add(10, handler(&gone, &Lamp::blink));
  gone.endCalls();

  passMilliseconds(50);
  EXPECT_EQ(gone.blinks, 0);
}

}  // namespace
