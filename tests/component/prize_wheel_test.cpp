#include "component/widget/events/prize_wheel.h"

#include "component/state_test.h"
#include "platform/scene/layout.h"

namespace {

using PrizeWheelTest = StateTest;

TEST_F(PrizeWheelTest, runsAsFastOnASlowPhone) {
  Node& wheel = Director::scene()->addChild(Layout::make("prizeWheel"));
  for (double picture : {0.02, 0.25}) {
    bool hasStopped = false;
    wheel.getOrAttach<PrizeWheel>().run(std::vector(40, 0.07f), handler(this, [&] { hasStopped = true; }));
    for (double passed = 0; passed < 3.3; passed += picture) {
      EXPECT_TRUE(!hasStopped || passed > 2.8);
      Clock::step(picture);
      Director::undrawnFrame(picture);
    }
    EXPECT_TRUE(hasStopped) << picture << " s a picture";
  }
}

}  // namespace
