#include "component/screen/action_utils.h"

#include <gtest/gtest.h>

#include "platform/core/scheduler.h"
#include "platform/core/until_restart.h"
#include "platform/scene/node.h"

namespace {

struct ActionUtilsTest : testing::Test, Owner {
  ~ActionUtilsTest() override { resetServices(); }
  static void frames(int count) {
    for (; count > 0; --count) Scheduler::callDue(0.01001);
  }
  void expectAt(float x, float y) {
    EXPECT_FLOAT_EQ(node->x(), x);
    EXPECT_FLOAT_EQ(node->y(), y);
  }
  std::shared_ptr<Node> node = std::make_shared<Node>();
};

TEST_F(ActionUtilsTest, fadesStepByStep) {
  node->setOpacity(0);
  ActionUtils::setOpacityTo(*node, 300, 30);
  frames(10);
  EXPECT_EQ(node->opacity(), 10);
  node->setOpacity(25);  // fades on from what others have set
  frames(10);
  EXPECT_EQ(node->opacity(), 30);
  node->setOpacity(0);
  frames(10);
  EXPECT_EQ(node->opacity(), 0) << "the fade was over";
  node->setOpacity(255);
  ActionUtils::setOpacityTo(*node, 300, 255);
  ActionUtils::setOpacityTo(*node, 100, 250);
  frames(50);
  EXPECT_EQ(node->opacity(), 250);
}

TEST_F(ActionUtilsTest, moveInAStraightLine) {
  int arrivals = 0;
  auto arrived = handler(this, [&] { ++arrivals; });
  Motion there(*node, {0, 0}, {30, 40}, 300, arrived);  // 10 points a frame
  there.start();
  frames(2);
  expectAt(12, 16);
  frames(10);
  expectAt(30, 40);
  EXPECT_EQ(arrivals, 1);

  Motion past(*node, {30, 40}, {30, 54}, 300, arrived);
  past.start();
  frames(10);
  expectAt(30, 60);  // stops after the first step that leads away from its goal
  Motion nowhere(*node, {0, 0}, {0, 0}, 300, arrived);
  nowhere.start();
  frames(1);
  expectAt(30, 60);
  EXPECT_EQ(arrivals, 3);

  there.start();
  node.reset();
  frames(10);
  EXPECT_EQ(arrivals, 3);
}

}  // namespace
