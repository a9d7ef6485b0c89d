#include "component/screen/node_utils.h"

#include <gmock/gmock.h>

#include "component/screen/tap.h"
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
  Node& addNode(float width, float height, Vec2 position, Vec2 anchor = {}) {
    Node& node = root->add<Node>();
    node.setSize({width, height});
    node.setAnchor(anchor.x, anchor.y);
    node.setPosition(position);
    return node;
  }

  std::shared_ptr<Node> root = std::make_shared<Node>();
};

TEST_F(NodeUtilsTest, nodesLineUpWhateverTheirAnchorsAndScales) {
  Node& first = addNode(100, 10, {50, 0}, {0.5f, 0});
  Node& second = addNode(40, 10, {});
  Node& third = addNode(20, 10, {}, {1, 0});
  first.setScale(2);
  auto leftEdges = [&] { return std::array{first.box().x, second.box().x, third.box().x}; };

  NodeUtils::alignNodeL2R({&first, &second, &third}, 10);
  EXPECT_THAT(leftEdges(), ElementsAre(-50, 160, 210));

  NodeUtils::centerNodes({&first, &second, &third}, 640);
  EXPECT_THAT(leftEdges(), ElementsAre(180, 390, 440));
}

TEST_F(NodeUtilsTest, howeverManyPlacesOfARowAreShownTheyStandInItsMiddle) {
  root->setSize({500, 100});
  Node& first = addNode(80, 10, {10, 0});
  Node& second = addNode(80, 10, {110, 0});
  Node& third = addNode(80, 10, {210, 0});
  first.setName("icon1");
  second.setName("icon2");
  third.setName("icon3");

  for (size_t count : {1u, 0u, 2u}) EXPECT_EQ(NodeUtils::showRow(*root, "icon", count).size(), count);
  EXPECT_THAT((std::array{first.box().x, second.box().x}), ElementsAre(160, 260));
  EXPECT_FALSE(third.isVisible());

  EXPECT_THAT(NodeUtils::showRow(*root, "icon", 7), ElementsAre(&first, &second, &third));
  EXPECT_EQ(first.box().x, 110);
}

TEST_F(NodeUtilsTest, aListFillsTheRoomBetweenItsNeighbours) {
  Screen::setWindowAndShape({1080, 1920});
  const float scale = Screen::layoutScale();
  root->setScale(scale);
  Node& list = addNode(600, 100, {0, 500}, {0.5f, 0.5f});
  Node& below = addNode(600, 80, {0, 10});
  Node& above = addNode(600, 50, {0, 900});

  NodeUtils::adaptiveListView(list, &below, &above);
  EXPECT_FLOAT_EQ(list.worldBox().y, (90 + 3) * scale);
  EXPECT_FLOAT_EQ(list.worldBox().top(), (900 - 3) * scale);

  NodeUtils::adaptiveListView(list, nullptr, nullptr, 0);
  EXPECT_NEAR(list.worldBox().y, 0, 0.01);
  EXPECT_NEAR(list.worldBox().top(), 960, 0.01);

  NodeUtils::adaptiveListView(list, &above, &below);
  EXPECT_EQ(list.height(), 0) << "no room at all";
}

TEST_F(NodeUtilsTest, nodesThatOnlyTouchDoNotOverlap) {
  Node& node = addNode(10, 10, {});
  Node& touching = addNode(10, 10, {10, 0});
  Node& overlapping = addNode(10, 10, {9, 9});
  EXPECT_FALSE(NodeUtils::isOverlap(node, touching));
  EXPECT_TRUE(NodeUtils::isOverlap(node, overlapping));
}

// A list wires its rows anew each time it is drawn.
TEST_F(NodeUtilsTest, aGreyedButtonTakesNoTouchesEvenWhenItIsWiredAnew) {
  Node& button = addNode(100, 50, {});

  NodeUtils::setEnable(button, false);
  Taps::wire(button, {});
  EXPECT_FALSE(button.isTouchEnabled());

  NodeUtils::setEnable(button, true);
  Taps::wire(button, {});
  EXPECT_TRUE(button.isTouchEnabled());
}

}  // namespace
