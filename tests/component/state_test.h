// Screens of a test's own, in an offscreen window and used by hand.
#pragma once
#include <gtest/gtest.h>

#include "component/screen/basic_module.h"
#include "component/screen/game_base_state.h"
#include "platform/core/clock.h"
#include "platform/core/fault.h"
#include "platform/core/files.h"
#include "platform/core/until_restart.h"
#include "platform/scene/director.h"
#include "platform/scene/touch.h"
#include "support/folders.h"
#include "support/pass_time.h"

class StateTest : public testing::Test, public GameBaseState {
 protected:
  explicit StateTest(GameStates state = GameStates::Scene, Size window = {640, 960})
      : GameBaseState(state), window_(window) {}
  void changeState(GameStates) override {}

  void SetUp() override {
    Clock::stepByHand(1'000'000);
    Files::searchFirst(inSource("tests/component/res"));
    ASSERT_EQ(Director::open("test", int(window_.width), int(window_.height)), "");
    enter();
  }
  void TearDown() override {
    exit();
    Director::close();
    resetServices();
    EXPECT_EQ(takeFaults(), std::vector<std::string>{});
  }

  static Vec2 middleOf(Node& node) { return node.worldBox().middle(); }
  static void tap(Node& node) {
    Touch::began(0, middleOf(node));
    Touch::ended(0, middleOf(node));
  }

 private:
  Size window_;
};
