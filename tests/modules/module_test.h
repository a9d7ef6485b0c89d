// Screens with the stand-in server's player. What they ask goes nowhere; the test answers.
#pragma once
#include <gtest/gtest.h>

#include "component/screen/basic_module.h"
#include "component/screen/game_base_state.h"
#include "component/screen/overlays.h"
#include "component/screen/tap.h"
#include "game/game_config.h"
#include "game/receive.h"
#include "modules/subjects.h"
#include "platform/core/clock.h"
#include "platform/core/fault.h"
#include "platform/core/until_restart.h"
#include "platform/scene/director.h"
#include "server/world.h"
#include "support/pass_time.h"

class ModuleTest : public testing::Test {
 protected:
  explicit ModuleTest(void (*addModules)(ModuleRegistry&) = addAllModules) : state_(addModules) {}

  void SetUp() override {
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
  void open(const std::vector<std::string>& modules, int width = 640, int height = 960) {
    ASSERT_EQ(Director::open("test", width, height), "");
    receive(LOGIN_SNAPSHOT, world_.player.snapshot());
    state_.enter();
    for (const std::string& module : modules) state_.openModule({module});
    passTime(1);
  }
  // As the game does it after a lost link: the screens that are open are shown anew.
  void logInAgain(const Json& snapshot) {
    receive(LOGIN_SNAPSHOT, snapshot);
    for (const std::string& name : state_.getShowModuleNameList()) state_.getModule(name)->refresh();
  }

  // Hands the client what the stand-in server answers to a request.
  void letServerAnswer(int command, const Json& request) {
    for (auto& [answer, message] : world_.handle(command, request)) receive(answer, message);
  }

  // A screen that has been opened before. It may be closed by now.
  BasicModule& screen(const std::string& module) { return *state_.getModule(module); }
  // Presses a widget, and yields the short messages that the player is shown for it.
  static std::vector<std::string> messagesAfterPressing(Node& widget) {
    UISysMessage::takeShown();
    Taps::press(widget);
    return UISysMessage::takeShown();
  }
  // The words on a text or a button.
  static std::string textOf(Node& widget) {
    auto* button = dynamic_cast<Button*>(&widget);
    return button ? button->text() : widget.as<Text>().text();
  }
  static std::string textOf(Node& root, std::string_view path) { return textOf(root.find(path)); }
  // Calls this for the node and all that is below it.
  template <class F>
  static void forEachNode(Node& root, const F& call) {
    call(root);
    for (auto& child : root.children()) forEachNode(*child, call);
  }

  class GameState : public GameBaseState {
   public:
    explicit GameState(void (*addModules)(ModuleRegistry&)) : GameBaseState(GameStates::Scene), add_(addModules) {}
    void changeState(GameStates) override {}
    void registerModules(ModuleRegistry& modules) override { add_(modules); }

   private:
    void (*add_)(ModuleRegistry&);
  };

  // Set before the world begins, which plans its events from that moment on.
  const struct Time {
    Time() { Clock::stepByHand(1'700'000'000); }
  } time_;
  World world_{"player"};
  GameState state_;
};
