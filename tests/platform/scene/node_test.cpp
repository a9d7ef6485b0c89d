// The scene graph, and the actions that move its nodes.
#include "platform/scene/node.h"

#include <gtest/gtest.h>

#include "platform/scene/action.h"
#include "platform/scene/director.h"
#include "platform/scene/screen.h"

namespace {

class NodeTest : public testing::Test {
 protected:
  void SetUp() override {
    Screen::setWindowAndShape({640, 960});
    Director::runScene(scene_);
  }
  void TearDown() override {
    Director::runScene(nullptr);
    Screen::setWindowAndShape({640, 960});
  }
  void passTime(double seconds) {
    for (; seconds > 0.001; seconds -= 0.02) Actions::frame(0.02f);
  }
  ActionPtr count(int& calls) {
    return act::call(handler(&owner_, [&calls] { ++calls; }));
  }

  std::shared_ptr<Node> scene_ = std::make_shared<Node>();
  Owner owner_;
};

TEST_F(NodeTest, nodesAreDrawnByZAndThenByWhoGotItFirst) {
  auto named = [](const char* name) {
    auto node = std::make_shared<Node>();
    node->setName(name);
    return node;
  };
  scene_->addChild(named("a"), 1);
  scene_->addChild(named("b"), 0);
  scene_->addChild(named("c"), 1);
  scene_->addChild(named("d"), -1);
  scene_->child("b")->setZ(1);

  std::string order;
  for (auto& child : scene_->children()) order += child->name();
  EXPECT_EQ(order, "dacb");
}

TEST_F(NodeTest, convertsBetweenSpaces) {
  Node& outer = scene_->add<Node>();
  outer.setPosition(100, 200);
  outer.setScale(2);
  outer.setSize(10, 10);
  outer.setAnchor(0.5f, 0.5f);
  Node& inner = outer.add<Node>();
  inner.setPosition(5, 5);
  inner.setRotation(90);
  EXPECT_EQ(inner.worldPosition(), (Vec2{100, 200}));

  const Vec2 right = inner.toWorld({10, 0});  // turns are clockwise: right becomes down
  EXPECT_NEAR(right.x, 100, 1e-3);
  EXPECT_NEAR(right.y, 180, 1e-3);

  const Vec2 back = inner.toLocal(right);
  EXPECT_NEAR(back.x, 10, 1e-3);

  EXPECT_EQ(outer.box(), (Rect{90, 190, 20, 20}));
}

TEST_F(NodeTest, turnsClockwiseAndExactlyAtRightAngles) {
  Node& node = scene_->add<Node>();
  for (float degrees : {0.f, 30.f, 45.f, 90.f, 135.f, 180.f, 270.f, 300.f, -90.f, -200.f, 725.f}) {
    node.setRotation(degrees);
    const Vec2 turned = node.toWorld({100, 0});
    EXPECT_NEAR(turned.x, 100 * std::cos(-degrees * M_PI / 180), 1e-3) << degrees;
    EXPECT_NEAR(turned.y, 100 * std::sin(-degrees * M_PI / 180), 1e-3) << degrees;
  }

  node.setRotation(90);
  EXPECT_EQ(node.toWorld({100, 0}), (Vec2{0, -100}));
}

TEST_F(NodeTest, layerScalesAboutItsCentreWhileItsCornerIsPlaced) {
  Node& layer = scene_->add<Node>();
  layer.setSize(640, 960);
  layer.setAnchor(0.5f, 0.5f);
  layer.placeByCorner();
  EXPECT_EQ(layer.toWorld({0, 0}), (Vec2{0, 0}));

  layer.setScale(2);
  EXPECT_EQ(layer.toWorld({320, 480}), (Vec2{320, 480}));
}

TEST_F(NodeTest, theRootOfAScreenTellsItsSizeInTheUnitsOfItsChildren) {
  Screen::setWindowAndShape({1080, 2400});
  Node& root = scene_->add<Node>();
  root.fillScreen();
  EXPECT_FLOAT_EQ(root.width(), 640);

  const Size seen = Screen::size();
  Node& panel = root.add<Node>();
  panel.setSize(root.width(), 100);
  panel.setPosition(0, root.height() - panel.height());
  const Rect box = panel.worldBox();
  EXPECT_NEAR(box.width, seen.width, 1e-3);
  EXPECT_NEAR(box.height, 100 * seen.width / 640, 1e-3);
  EXPECT_NEAR(box.top(), seen.height, 1e-3);

  panel.setWorldPosition({seen.width / 2, seen.height / 2});
  EXPECT_NEAR(panel.x(), root.width() / 2, 1e-3);
  EXPECT_NEAR(panel.y(), root.height() / 2, 1e-3);
}

TEST_F(NodeTest, tellsWhenItEntersAndLeavesTheRunningScene) {
  std::string events;
  auto node = std::make_shared<Node>();
  node->listen(NodeEvent::Enter, handler(&owner_, [&] { events += "in "; }));
  node->listen(NodeEvent::Exit, handler(&owner_, [&] { events += "out "; }));
  node->listen(NodeEvent::CleanUp, handler(&owner_, [&] { events += "clean "; }));
  auto holder = std::make_shared<Node>();
  holder->addChild(node);

  scene_->addChild(holder);
  holder->detach();
  scene_->addChild(holder);
  Director::runScene(std::make_shared<Node>());
  EXPECT_EQ(events, "in out in out clean ");
}

TEST_F(NodeTest, actionsFollowEachOtherAndAddUp) {
  Node& node = scene_->add<Node>();
  int calls = 0;
  node.run(act::sequence(act::moveBy(1, {100, 0}), count(calls), act::place({7, 7}), act::delay(0)));
  node.run(act::moveBy(0.5f, {0, 50}));
  passTime(0.5);
  EXPECT_NEAR(node.x(), 50, 0.1);
  EXPECT_NEAR(node.y(), 50, 0.1);

  node.setX(node.x() + 1000);  // something else moves the node far away
  passTime(0.48);
  EXPECT_NEAR(node.x(), 1098, 0.1);

  passTime(0.04);
  EXPECT_EQ(node.position(), (Vec2{7, 7}));
  EXPECT_EQ(calls, 1);
  EXPECT_FALSE(node.hasActions());
}

TEST_F(NodeTest, anActionMayStopOrRemoveItsOwnNode) {
  int callsAfterwards = 0;
  Node& stopped = scene_->add<Node>();
  stopped.run(act::sequence(act::call(handler(&owner_, [&] { stopped.stopActions(); })), count(callsAfterwards)));
  Node& removed = scene_->add<Node>();
  removed.run(act::sequence(act::removeSelf(), count(callsAfterwards)));

  passTime(0.1);

  EXPECT_EQ(callsAfterwards, 0);
  EXPECT_EQ(scene_->children().size(), 1u);
}

TEST_F(NodeTest, anEaseCallsEachStepOnce) {
  Node& node = scene_->add<Node>();
  std::string calls;
  auto write = [&](char letter) { return act::call(handler(&owner_, [&calls, letter] { calls += letter; })); };
  auto steps =
      act::sequence(write('a'), act::moveBy(0.2f, {10, 0}), write('b'), act::moveBy(0.2f, {10, 0}), write('c'));
  node.run(act::ease(act::Curve::BackOut, std::move(steps)));

  passTime(0.5);

  EXPECT_EQ(calls, "abc");
  EXPECT_NEAR(node.x(), 20, 1e-3);
}

TEST_F(NodeTest, repeatsAndStandsStillOutsideTheScene) {
  auto node = std::make_shared<Node>();
  scene_->addChild(node);
  int rounds = 0;
  node->run(act::repeat(3, act::sequence(act::delay(0.1f), count(rounds))));
  passTime(0.15);
  node->detach();
  passTime(1);
  EXPECT_EQ(rounds, 1);

  scene_->addChild(node);
  node->setVisible(false);  // hidden ones go on
  passTime(1);
  EXPECT_EQ(rounds, 3);

  node->run(act::forever(count(rounds)));  // takes no time, so it runs on each beat, 20 times a second
  passTime(1);
  EXPECT_NEAR(rounds, 3 + 20, 1);
}

TEST_F(NodeTest, cloneHasLookAndChildrenButNothingThatRuns) {
  Node& node = scene_->add<Node>();
  node.setPosition(3, 4);
  node.setOpacity(90);
  node.setName("row");
  node.add<Node>().setName("icon");
  node.run(act::moveBy(1, {10, 0}));

  auto copy = node.clone();

  EXPECT_EQ(copy->position(), node.position());
  EXPECT_EQ(copy->opacity(), 90);
  EXPECT_TRUE(copy->child("icon"));
  EXPECT_FALSE(copy->hasActions());
}

}  // namespace
