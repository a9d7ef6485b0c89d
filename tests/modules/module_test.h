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
  explicit ModuleTest(void (*addModules)(ModuleRegistry&)) : state(addModules) {}
  void SetUp() override {
    Clock::stepByHand(1'700'000'000);
    GameProxys::create();
    GameConfig::run().isConnected = true;
  }
  void open(const std::vector<std::string_view>& modules, int width = 640, int height = 960) {
    ASSERT_EQ(Director::open("test", width, height), "");
    receive(20000, world.player.snapshot().dump());
    state.enter();
    for (std::string_view module : modules) state.openModule({std::string(module)});
    pass(1);
  }
  void loginAgain(const Json& snapshot) {  // as the scene does it when the link was renewed
    receive(20000, snapshot.dump());
    for (const std::string& name : state.getShowModuleNameList()) state.getModule(name)->refresh();
  }
  void TearDown() override {
    state.exit();
    Director::close();
    resetServices();
    EXPECT_EQ(takeFaults(), std::vector<std::string>{});
  }

  static void pass(double seconds) {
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
  World world{"player"};
  GameState state;
};
