// Opens every screen of the game world on three shapes of screen.
#include <SDL2/SDL.h>
#include <gtest/gtest.h>

#include <set>

#include "component/screen/basic_module.h"
#include "component/screen/game_base_state.h"
#include "framework/config_data_manager.h"
#include "gallery/gallery_module.h"
#include "game/screen_ways.h"
#include "game/way_home.h"
#include "platform/scene/screen.h"
#include "play/client.h"
#include "play/play.h"
#include "support/touch_check.h"

namespace {

class ModulesTest : public testing::TestWithParam<Size> {
 protected:
  void SetUp() override { setenv("PLAY_SHOTS", testing::TempDir().c_str(), 1); }
  void TearDown() override { Client::stop(); }
  void play(const std::string& steps) {
    std::string failure = player_.runSteps(steps);
    if (!failure.empty()) ADD_FAILURE() << steps << failure;
  }
  Play player_;
};

TEST_P(ModulesTest, openWithoutFault) {
  play("frame " + std::to_string(int(GetParam().width)) + " " + std::to_string(int(GetParam().height)) +
       "\naccount veteran\nstart\n");
  ModuleRegistry& modules = GameBaseState::current().getModules();
  addGallery(modules);
  for (const std::string& name : modules.getNames()) {
    play("open " + name + "\nwait 1.2\n");
    BasicModule* module = GameBaseState::current().getModule(name);
    if (module && !module->mayOpenOrSay({}))
      continue;  // some screens show a report, a town ... and have been given none
    EXPECT_TRUE(modules.isModuleShow(name)) << name;
    if (!module) continue;
    auto check = [&] {
      for (auto& text : textsOutside(module->getRoot())) {
        if (text.find("/MapPanel/map/") == std::string::npos)
          ADD_FAILURE() << text;  // but for the map: the world goes on beyond the screen
      }
      for (auto& button : smallButtons(module->getRoot())) {
        const bool isBelowTasks = button.find("/barrage/btn") != std::string::npos;  // their buttons lie close above
        if (!isBelowTasks) ADD_FAILURE() << button;
      }
    };
    check();
    for (int tab = 2; module->getWidget(module->getMainPanel()->getName(), "tabBtn" + std::to_string(tab)); ++tab) {
      play("press " + std::string(module->getMainPanel()->getName()) + " tabBtn" + std::to_string(tab) +
           "\nwait 0.5\n");
      check();
    }
    play("close " + name + "\n");
  }
}

// Whoever follows a task arrives on the page that its table names.
TEST(TasksTest, leadToThePageThatTheTableNames) {
  // A camp of bandits opens with the next tap; the others are names of older screens.
  const std::map<std::string, std::string> otherPages{
      {"BanditPanel", "MapPanel"}, {"ExplorePanel", "TravelPanel"}, {"LordCityPanel", "LordCityMainPanel"}};
  Play player;
  ASSERT_EQ(player.runSteps("account veteran\nstart\nwait 1\n"), "");
  std::set<std::pair<std::string, std::string>> known;
  for (const char* table : {"MainMissionConfig", "DayMissionConfig", "ActiveMissionConfig", "DayActiveConfig",
                            "CentralPlainsMissionConfig", "LegionTaskConfig"}) {
    for (Row task : ConfigDataManager::table(TableName{table})) {
      const std::string target(task.text("jumpmodule", "")), page(task.text("reaches", ""));
      if (page.empty() || page == " " || !known.emplace(target, page).second) continue;
      ScreenWays::toTask(task);
      auto other = otherPages.find(page);
      const std::string& shown = other == otherPages.end() ? page : other->second;
      EXPECT_EQ(player.runSteps("wait 1\nexpect shown " + shown + "\n"), "") << task.place();
      goHome();
      player.runSteps("wait 1\n");
    }
  }
  Client::stop();
}

TEST(WindowTest, theLoginFillsAWindowOfAnotherShape) {
  Play player;
  ASSERT_EQ(player.runSteps("frame 640 960\nstart login\nresize 480 1040\nwait 6\nexpect shown LoginPanel\n"), "");
  EXPECT_EQ(GameBaseState::current().getModule("LoginModule")->getMainPanel()->getPanelRoot().size(),
            Screen::layoutSize());
  Client::stop();
}

TEST(MemoryTest, thePhonesWarningReleasesClosedScreens) {
  Play player;
  ASSERT_EQ(player.runSteps("start\nopen ArenaModule\nwait 1\nclose ArenaModule\nwait 1\n"), "");
  EXPECT_TRUE(GameBaseState::current().getModule("ArenaModule"));
  SDL_Event event{};
  event.type = SDL_APP_LOWMEMORY;
  SDL_PushEvent(&event);
  ASSERT_EQ(player.runSteps("wait 0.1\n"), "");
  EXPECT_FALSE(GameBaseState::current().getModule("ArenaModule"));
  Client::stop();
}

INSTANTIATE_TEST_SUITE_P(Screens, ModulesTest, testing::Values(Size{640, 960}, Size{640, 1136}, Size{1080, 2400}),
                         [](auto& size) { return std::to_string(int(size.param.height)); });

}  // namespace
