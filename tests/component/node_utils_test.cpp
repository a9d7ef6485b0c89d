#include "component/screen/node_utils.h"

#include <gmock/gmock.h>

#include "component/screen/tap.h"
#include "platform/core/scheduler.h"
#include "platform/core/until_restart.h"
#include "platform/scene/node.h"
#include "platform/scene/screen.h"

namespace {

using testing::ElementsAre;

struct NodeUtilsTest : testing::Test, Owner {
  ~NodeUtilsTest() override {
    Screen::setWindowAndShape({640, 960});
    resetServices();
  }
  Node& add(float width, float height, Vec2 at, Vec2 anchor = {}) {
    Node& node = root->add<Node>();
    node.setSize({width, height});
    node.setAnchor(anchor.x, anchor.y);
    node.setPosition(at);
    return node;
  }
  std::shared_ptr<Node> root = std::make_shared<Node>();
};

TEST_F(NodeUtilsTest, linesNodesUpWhateverTheirAnchorsAndScales) {
  Node& a = add(100, 10, {50, 0}, {0.5f, 0});
  Node& b = add(40, 10, {});
  Node& c = add(20, 10, {}, {1, 0});
  a.setScale(2);
  NodeUtils::alignNodeL2R({&a, &b, &c}, 10);
  auto left = [&] { return std::array{a.box().x, b.box().x, c.box().x}; };
  EXPECT_THAT(left(), ElementsAre(-50, 160, 210));
  NodeUtils::centerNodes({&a, &b, &c}, 640);
  EXPECT_THAT(left(), ElementsAre(180, 390, 440));
}

TEST_F(NodeUtilsTest, howeverManyPlacesOfARowAreShownTheyStandInItsMiddle) {
  root->setSize({500, 100});
  Node& a = add(80, 10, {10, 0});
  Node& b = add(80, 10, {110, 0});
  Node& c = add(80, 10, {210, 0});
  a.setName("icon1");
  b.setName("icon2");
  c.setName("icon3");
  for (size_t count : {1u, 0u, 2u}) EXPECT_EQ(NodeUtils::showRow(*root, "icon", count).size(), count);
  EXPECT_THAT((std::array{a.box().x, b.box().x}), ElementsAre(160, 260));
  EXPECT_FALSE(c.isVisible());
  EXPECT_THAT(NodeUtils::showRow(*root, "icon", 7), ElementsAre(&a, &b, &c));
  EXPECT_EQ(a.box().x, 110);
}

TEST_F(NodeUtilsTest, aListFillsTheRoomBetweenItsNeighbours) {
  Screen::setWindowAndShape({1080, 1920});
  const float fit = Screen::layoutScale();
  root->setScale(fit);
  Node& list = add(600, 100, {0, 500}, {0.5f, 0.5f});
  Node& below = add(600, 80, {0, 10});
  Node& above = add(600, 50, {0, 900});
  NodeUtils::adaptiveListView(list, &below, &above);
  EXPECT_FLOAT_EQ(list.worldBox().y, (90 + 3) * fit);
  EXPECT_FLOAT_EQ(list.worldBox().top(), (900 - 3) * fit);
  NodeUtils::adaptiveListView(list, nullptr, nullptr, 0);
  EXPECT_NEAR(list.worldBox().y, 0, 0.01);
  EXPECT_NEAR(list.worldBox().top(), 960, 0.01);
  NodeUtils::adaptiveListView(list, &above, &below);
  EXPECT_EQ(list.height(), 0) << "no room at all";
}

TEST_F(NodeUtilsTest, nodesThatOnlyTouchDoNotOverlap) {
  Node& a = add(10, 10, {});
  Node& b = add(10, 10, {10, 0});
  Node& c = add(10, 10, {9, 9});
  EXPECT_FALSE(NodeUtils::isOverlap(a, b));
  EXPECT_TRUE(NodeUtils::isOverlap(a, c));
}

// A list wires its rows anew each time it is drawn.
TEST_F(NodeUtilsTest, aGreyedButtonStaysSoWhenItIsWiredAnew) {
  Node& button = add(100, 50, {});
  NodeUtils::setEnable(button, false);
  Taps::wire(button, {});
  EXPECT_FALSE(button.isTouchEnabled());
  NodeUtils::setEnable(button, true);
  Taps::wire(button, {});
  EXPECT_TRUE(button.isTouchEnabled());
}

}  // namespace
