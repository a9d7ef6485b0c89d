#include "app/phone_test.h"
#include "game/phone_event.h"

namespace {

using BackgroundTest = PhoneTest;

// Whether the link is dropped shows in the time of its last sign of life, which is set only when it is kept.
TEST_F(BackgroundTest, aLongAbsenceEndsTheLink) {
  start();
  RunState& run = GameConfig::run();
  struct {
    bool wasTold;
    int away;
    bool isKept;
  } cases[] = {{true, 60, true}, {true, 61, false}, {false, 60, true}, {false, 61, false}};
  for (auto& c : cases) {
    run.lastHeartbeatTime = Clock::now();
    if (c.wasTold) onPhoneCall("applicationDidEnterBackground");
    Clock::step(c.away);
    onPhoneCall("applicationWillEnterForeground");
    EXPECT_EQ(run.lastHeartbeatTime == Clock::now(), c.isKept) << c.away;
    EXPECT_FALSE(run.enterBackgroundTime);
  }
}

}  // namespace
