#include "game/count_down_manager.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "game/game_config.h"
#include "platform/core/clock.h"
#include "platform/core/scheduler.h"
#include "platform/core/until_restart.h"

namespace {

using testing::ElementsAre;

struct CountDownTest : testing::Test, Owner {
  CountDownTest() {
    CountDownManager::init();
    GameConfig::run().serverTime = 5000;
  }
  ~CountDownTest() override { resetServices(); }

  void passTime(double seconds) {
    for (int frame = 0; frame < seconds * 8; ++frame) Scheduler::callDue(0.125);
  }
  void onSecond(int secondsLeft) { heard.push_back(secondsLeft); }

  std::vector<int> heard;  // how many seconds were left at each call
};

TEST_F(CountDownTest, tellsTheSecondsThatAreLeft) {
  CountDownManager::add(3, handler(this, &CountDownTest::onSecond));
  passTime(10);

  EXPECT_THAT(heard, ElementsAre(3, 2, 1, 0));
  EXPECT_EQ(GameConfig::run().serverTime, 5010);
}

TEST_F(CountDownTest, followsTheServersCorrections) {
  CountDownManager::add(20, handler(this, &CountDownTest::onSecond));
  passTime(1);
  GameConfig::run().serverTime += 10;
  passTime(1);
  GameConfig::run().serverTime += 100;
  passTime(5);

  EXPECT_THAT(heard, ElementsAre(20, 9, -92));
}

TEST_F(CountDownTest, keepsRealTimeWhileTheGameRunsFaster) {
  Scheduler::setTimeScale(1.6);
  CountDownManager::add(100, handler(this, &CountDownTest::onSecond));
  passTime(10);

  EXPECT_NEAR(GameConfig::run().serverTime, 5010, 0.7);
  EXPECT_NEAR(double(heard.size()), 10, 1);
}

TEST_F(CountDownTest, isOnTimeWhenThePhoneHasSlept) {
  Clock::stepByHand(1'700'000'000);
  CountDownManager::setServerTime(5000);
  CountDownManager::add(60, handler(this, &CountDownTest::onSecond));
  Clock::step(50);  // without a frame
  passTime(2);

  EXPECT_NEAR(GameConfig::run().serverTime, 5052, 0.5);
  EXPECT_NEAR(CountDownManager::secondsAway(), 50, 0.5);
  EXPECT_THAT(heard, ElementsAre(11, 10));
}

TEST_F(CountDownTest, callsMayRemoveAndAddCountdowns) {
  CountDownManager::add(50, handler(this, &CountDownTest::onSecond));
  CountDownManager::add(1, handler(this, [&](int secondsLeft) {
                          if (secondsLeft > 0) return;
                          CountDownManager::remove(handler(this, &CountDownTest::onSecond));
                          heard.clear();
                          CountDownManager::add(3, handler(this, [this](int left) { onSecond(left); }));
                        }));

  passTime(1.5);
  EXPECT_THAT(heard, ElementsAre(50));
  passTime(6);
  EXPECT_THAT(heard, ElementsAre(2, 1, 0));
}

}  // namespace
