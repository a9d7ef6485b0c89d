// Screens with the stand-in server's player. What they ask goes nowhere; the test answers.
#pragma once
#include <gtest/gtest.h>

#include "component/screen/basic_module.h"
#include "component/screen/game_base_state.h"
#include "game/game_config.h"
#include "game/receive.h"
#include "platform/core/clock.h"
#include "platform/core/fault.h"
#include "platform/core/until_restart.h"
#include "platform/scene/director.h"
#include "server/world.h"

class ModuleTest : public testing::Test {
 protected:
  explicit ModuleTest(void (*addModules)(ModuleRegistry&)) : state_(addModules) {}

  void SetUp() override {
    Clock::stepByHand(1'700'000'000);
    GameProxys::create();
    GameConfig::run().isConnected = true;
  }
  void TearDown() override {
    state_.exit();
    Director::close();
    resetServices();
    EXPECT_EQ(takeFaults(), std::vector<std::string>{});
  }

  // Opens a window of this size, logs in, and opens the screens.
  void open(const std::vector<std::string_view>& modules, int width = 640, int height = 960) {
    ASSERT_EQ(Director::open("test", width, height), "");
    receive(LOGIN_SNAPSHOT, world_.player.snapshot().dump());
    state_.enter();
    for (std::string_view module : modules) state_.openModule({std::string(module)});
    passTime(1);
  }
  // As the game does it after a lost link: the screens that are open are shown anew.
  void logInAgain(const Json& snapshot) {
    receive(LOGIN_SNAPSHOT, snapshot.dump());
    for (const std::string& name : state_.getShowModuleNameList()) state_.getModule(name)->refresh();
  }
  static void passTime(double seconds) {
    for (; seconds > 0.001; seconds -= 0.02) {
      Clock::step(0.02);
      Director::undrawnFrame(0.02);
    }
  }

  class GameState : public GameBaseState {
   public:
    explicit GameState(void (*addModules)(ModuleRegistry&)) : GameBaseState(GameStates::Scene), add_(addModules) {}
    void changeState(GameStates) override {}
    void registerModules(ModuleRegistry& modules) override { add_(modules); }

   private:
    void (*add_)(ModuleRegistry&);
  };

  World world_{"player"};
  GameState state_;
};
