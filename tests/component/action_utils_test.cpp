#include "component/screen/action_utils.h"

#include <gtest/gtest.h>

#include "platform/core/scheduler.h"
#include "platform/core/until_restart.h"
#include "platform/scene/node.h"

namespace {

struct ActionUtilsTest : testing::Test, Owner {
  ~ActionUtilsTest() override { resetServices(); }
  static void passFrames(int count) {
    constexpr double frame = 0.01001;  // seconds: just enough for a timer of 10 ms
    for (int i = 0; i < count; ++i) Scheduler::callDue(frame);
  }
  void expectNodeAt(float x, float y) {
    EXPECT_FLOAT_EQ(node->x(), x);
    EXPECT_FLOAT_EQ(node->y(), y);
  }

  std::shared_ptr<Node> node = std::make_shared<Node>();
};

TEST_F(ActionUtilsTest, aNodeFadesStepByStep) {
  node->setOpacity(0);
  ActionUtils::setOpacityTo(*node, 300, 30);  // a step each frame
  passFrames(10);
  EXPECT_EQ(node->opacity(), 10);

  node->setOpacity(25);
  passFrames(10);
  EXPECT_EQ(node->opacity(), 30) << "the fade goes on from what other code has set";

  node->setOpacity(0);
  passFrames(10);
  EXPECT_EQ(node->opacity(), 0) << "the fade was over";

  node->setOpacity(255);
  ActionUtils::setOpacityTo(*node, 300, 255);
  ActionUtils::setOpacityTo(*node, 100, 250);
  passFrames(50);
  EXPECT_EQ(node->opacity(), 250);
}

TEST_F(ActionUtilsTest, aNodeMovesInAStraightLineUntilItHasArrived) {
  constexpr float speed = 300;  // 10 points a frame
  int arrivals = 0;
  auto countArrival = handler(this, [&] { ++arrivals; });

  Motion there(*node, {0, 0}, {30, 40}, speed, countArrival);
  there.start();
  passFrames(2);
  expectNodeAt(12, 16);
  passFrames(10);
  expectNodeAt(30, 40);
  EXPECT_EQ(arrivals, 1);

  Motion past(*node, {30, 40}, {30, 54}, speed, countArrival);
  past.start();
  passFrames(10);
  expectNodeAt(30, 60);  // it stops after the first step that leads away from its goal

  Motion nowhere(*node, {0, 0}, {0, 0}, speed, countArrival);
  nowhere.start();
  passFrames(1);
  expectNodeAt(30, 60);
  EXPECT_EQ(arrivals, 3);

  there.start();
  node.reset();
  passFrames(10);
  EXPECT_EQ(arrivals, 3) << "the node is gone";
}

}  // namespace
