#include "component/widget/events/prize_wheel.h"

#include "component/state_test.h"
#include "platform/scene/layout.h"

namespace {

using PrizeWheelTest = StateTest;

TEST_F(PrizeWheelTest, theWheelRunsAsFastOnASlowPhone) {
  const std::vector pauses(40, 0.07f);  // 2.8 s in all
  Node& wheel = Director::scene()->addChild(Layout::make("prizeWheel"));
  for (double frame : {0.02, 0.25}) {
    bool hasStopped = false;
    wheel.getOrAttach<PrizeWheel>().run(pauses, handler(this, [&] { hasStopped = true; }));
    for (double passed = 0; passed < 3.3; passed += frame) {
      EXPECT_TRUE(!hasStopped || passed > 2.8);
      passTime(frame, frame);
    }
    EXPECT_TRUE(hasStopped) << "with a frame every " << frame << " s";
  }
}

}  // namespace
