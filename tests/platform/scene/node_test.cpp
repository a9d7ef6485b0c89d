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
  std::shared_ptr<Node> scene_ = std::make_shared<Node>();
  Owner owner_;
};

TEST_F(NodeTest, drawsByHeightThenByOrderOfAdding) {
  auto named = [](const char* name) {
    auto n = std::make_shared<Node>();
    n->setName(name);
    return n;
  };
  scene_->addChild(named("a"), 1);
  scene_->addChild(named("b"), 0);
  scene_->addChild(named("c"), 1);
  scene_->addChild(named("d"), -1);
  scene_->child("b")->setZ(1);
  std::string order;
  for (auto& c : scene_->children()) order += c->name();
  EXPECT_EQ(order, "dacb");
}

TEST_F(NodeTest, convertsBetweenSpaces) {
  Node& a = scene_->add<Node>();
  a.setPosition(100, 200);
  a.setScale(2);
  a.setSize(10, 10);
  a.setAnchor(0.5f, 0.5f);
  Node& b = a.add<Node>();
  b.setPosition(5, 5);
  b.setRotation(90);
  EXPECT_EQ(b.worldPosition(), (Vec2{100, 200}));
  Vec2 right = b.toWorld({10, 0});  // turns are clockwise: right becomes down
  EXPECT_NEAR(right.x, 100, 1e-3);
  EXPECT_NEAR(right.y, 180, 1e-3);
  Vec2 back = b.toLocal(right);
  EXPECT_NEAR(back.x, 10, 1e-3);
  EXPECT_EQ(a.box(), (Rect{90, 190, 20, 20}));
}

TEST_F(NodeTest, turnsClockwiseAndExactlyAtRightAngles) {
  Node& n = scene_->add<Node>();
  for (float degrees : {0.f, 30.f, 45.f, 90.f, 135.f, 180.f, 270.f, 300.f, -90.f, -200.f, 725.f}) {
    n.setRotation(degrees);
    Vec2 p = n.toWorld({100, 0});
    EXPECT_NEAR(p.x, 100 * std::cos(-degrees * M_PI / 180), 1e-3) << degrees;
    EXPECT_NEAR(p.y, 100 * std::sin(-degrees * M_PI / 180), 1e-3) << degrees;
  }
  n.setRotation(90);
  EXPECT_EQ(n.toWorld({100, 0}), (Vec2{0, -100}));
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
  Size seen = Screen::size();
  Node& panel = root.add<Node>();
  panel.setSize(root.width(), 100);
  panel.setPosition(0, root.height() - panel.height());
  Rect box = panel.worldBox();
  EXPECT_NEAR(box.width, seen.width, 1e-3);
  EXPECT_NEAR(box.height, 100 * seen.width / 640, 1e-3);
  EXPECT_NEAR(box.top(), seen.height, 1e-3);
  panel.setWorldPosition({seen.width / 2, seen.height / 2});
  EXPECT_NEAR(panel.x(), root.width() / 2, 1e-3);
  EXPECT_NEAR(panel.y(), root.height() / 2, 1e-3);
}

TEST_F(NodeTest, tellsWhenItEntersAndLeavesTheRunningScene) {
  std::string events;
  auto n = std::make_shared<Node>();
  n->listen(NodeEvent::Enter, handler(&owner_, [&] { events += "in "; }));
  n->listen(NodeEvent::Exit, handler(&owner_, [&] { events += "out "; }));
  n->listen(NodeEvent::CleanUp, handler(&owner_, [&] { events += "clean "; }));
  auto holder = std::make_shared<Node>();
  holder->addChild(n);
  scene_->addChild(holder);
  holder->detach();
  scene_->addChild(holder);
  Director::runScene(std::make_shared<Node>());
  EXPECT_EQ(events, "in out in out clean ");
}

TEST_F(NodeTest, actionsFollowEachOtherAndAddUp) {
  Node& n = scene_->add<Node>();
  int calls = 0;
  n.run(act::sequence(act::moveBy(1, {100, 0}), act::call(handler(&owner_, [&] { ++calls; })), act::place({7, 7}),
                      act::delay(0)));
  n.run(act::moveBy(0.5f, {0, 50}));
  passTime(0.5);
  EXPECT_NEAR(n.x(), 50, 0.1);
  EXPECT_NEAR(n.y(), 50, 0.1);
  n.setX(n.x() + 1000);  // something else moves the node far away
  passTime(0.48);
  EXPECT_NEAR(n.x(), 1098, 0.1);
  passTime(0.04);
  EXPECT_EQ(n.position(), (Vec2{7, 7}));
  EXPECT_EQ(calls, 1);
  EXPECT_FALSE(n.hasActions());
}

TEST_F(NodeTest, anActionMayStopOrRemoveItsOwnNode) {
  Node& n = scene_->add<Node>();
  int after = 0;
  n.run(act::sequence(act::call(handler(&owner_, [&] { n.stopActions(); })),
                      act::call(handler(&owner_, [&] { ++after; }))));
  Node& gone = scene_->add<Node>();
  gone.run(act::sequence(act::removeSelf(), act::call(handler(&owner_, [&] { ++after; }))));
  passTime(0.1);
  EXPECT_EQ(after, 0);
  EXPECT_EQ(scene_->children().size(), 1u);
}

TEST_F(NodeTest, anEaseCallsEachStepOnce) {
  Node& n = scene_->add<Node>();
  std::string calls;
  auto note = [&](const char* c) { return act::call(handler(&owner_, [&calls, c] { calls += c; })); };
  n.run(act::ease(act::Curve::BackOut, act::sequence(note("a"), act::moveBy(0.2f, {10, 0}), note("b"),
                                                     act::moveBy(0.2f, {10, 0}), note("c"))));
  passTime(0.5);
  EXPECT_EQ(calls, "abc");
  EXPECT_NEAR(n.x(), 20, 1e-3);
}

TEST_F(NodeTest, repeatsAndStandsStillOutsideTheScene) {
  auto n = std::make_shared<Node>();
  scene_->addChild(n);
  int rounds = 0;
  n->run(act::repeat(3, act::sequence(act::delay(0.1f), act::call(handler(&owner_, [&] { ++rounds; })))));
  passTime(0.15);
  n->detach();
  passTime(1);
  EXPECT_EQ(rounds, 1);
  scene_->addChild(n);
  n->setVisible(false);  // hidden ones go on
  passTime(1);
  EXPECT_EQ(rounds, 3);
  n->run(act::forever(act::call(handler(&owner_, [&] { ++rounds; }))));  // endless and of no length: runs once a beat
  passTime(1);
  EXPECT_NEAR(rounds, 3 + 20, 1);
}

TEST_F(NodeTest, cloneHasLookAndChildrenButNothingThatRuns) {
  Node& n = scene_->add<Node>();
  n.setPosition(3, 4);
  n.setOpacity(90);
  n.setName("row");
  n.add<Node>().setName("icon");
  n.run(act::moveBy(1, {10, 0}));
  auto twin = n.clone();
  EXPECT_EQ(twin->position(), n.position());
  EXPECT_EQ(twin->opacity(), 90);
  EXPECT_TRUE(twin->child("icon"));
  EXPECT_FALSE(twin->hasActions());
}

}  // namespace
