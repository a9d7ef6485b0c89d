#include "app/phone_test.h"

namespace {

using BackgroundTest = PhoneTest;

// The client takes its own return for a sign of life on the link, but only if it keeps the link.
TEST_F(BackgroundTest, aLongAbsenceEndsTheLink) {
  start();
  RunState& run = GameConfig::run();
  const struct {
    bool isTold;  // whether the phone has told the client that it goes to the background
    int secondsAway;
    bool isKept;
  } cases[] = {{true, 60, true}, {true, 61, false}, {false, 60, true}, {false, 61, false}};

  for (const auto& [isTold, secondsAway, isKept] : cases) {
    run.isConnected = true;
    run.lastHeartbeatTime = Clock::now();
    if (isTold) onPhoneCall("applicationDidEnterBackground");
    Clock::step(secondsAway);
    onPhoneCall("applicationWillEnterForeground");

    EXPECT_EQ(run.isConnected, isKept) << secondsAway;
    EXPECT_EQ(run.lastHeartbeatTime == Clock::now(), isKept) << secondsAway;
    EXPECT_FALSE(run.enterBackgroundTime);
  }
}

}  // namespace
