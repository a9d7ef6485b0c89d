// Every screen of the game world, opened in windows of three shapes and by the tasks that lead there, and what becomes of
// screens when the window or the memory changes.
#include <SDL2/SDL.h>
#include <fmt/format.h>
#include <gtest/gtest.h>

#include <set>

#include "component/screen/basic_module.h"
#include "component/screen/game_base_state.h"
#include "framework/config_data_manager.h"
#include "gallery/gallery_module.h"
#include "game/screen_ways.h"
#include "game/way_home.h"
#include "platform/scene/screen.h"
#include "play/play.h"
#include "support/touch_check.h"
#include "support/window_events.h"

namespace {

bool contains(const std::string& text, std::string_view part) { return text.find(part) != text.npos; }

class ModulesTest : public testing::TestWithParam<Size> {
 protected:
  void SetUp() override { setenv("PLAY_SHOTS", testing::TempDir().c_str(), 1); }

  void play(const std::string& steps) {
    const std::string failure = player_.runSteps(steps);
    if (!failure.empty()) ADD_FAILURE() << steps << failure;
  }
  static void expectSoundLayout(const Node& screen) {
    for (const std::string& text : textsOutside(screen)) {
      const bool isOnMap = contains(text, "/MapPanel/map/");  // the world goes on beyond the screen
      if (!isOnMap) ADD_FAILURE() << text;
    }
    for (const std::string& button : smallButtons(screen)) {
      const bool isBelowTasks = contains(button, "/barrage/btn");  // the tasks' buttons lie close above
      if (!isBelowTasks) ADD_FAILURE() << button;
    }
  }

  Play player_;
};
INSTANTIATE_TEST_SUITE_P(Screens, ModulesTest, testing::Values(Size{640, 960}, Size{640, 1136}, Size{1080, 2400}),
                         [](auto& size) { return std::to_string(int(size.param.height)); });

TEST_P(ModulesTest, everyScreenOpensWithoutFault) {
  play(fmt::format("frame {} {}\naccount veteran\nstart", GetParam().width, GetParam().height));
  ModuleRegistry& modules = GameBaseState::current().getModules();
  addGallery(modules);

  for (const std::string& name : modules.getNames()) {
    play("open " + name + "\nwait 1.2");
    BasicModule* module = GameBaseState::current().getModule(name);
    if (module && !module->mayOpenOrSay({})) continue;  // it shows a report, a town ... and has been given none
    EXPECT_TRUE(modules.isModuleShow(name)) << name;
    if (!module) continue;

    expectSoundLayout(module->getRoot());
    const std::string mainPanel(module->getMainPanel()->getName());
    for (int tab = 2; module->getWidget(mainPanel, "tabBtn" + std::to_string(tab)); ++tab) {
      play("press " + mainPanel + " tabBtn" + std::to_string(tab) + "\nwait 0.5");
      expectSoundLayout(module->getRoot());
    }
    play("close " + name);
  }
}

TEST(TasksTest, aTaskLeadsToThePageThatItsTableNames) {
  // A camp of bandits opens only when the player taps it on the map; the others are names of older screens.
  const std::map<std::string, std::string> otherPages{
      {"BanditPanel", "MapPanel"}, {"ExplorePanel", "TravelPanel"}, {"LordCityPanel", "LordCityMainPanel"}};
  Play player;
  ASSERT_EQ(player.runSteps("account veteran\nstart\nwait 1"), "");

  std::set<std::pair<std::string, std::string>> seen;  // targets and pages
  for (const char* table : {"MainMissionConfig", "DayMissionConfig", "ActiveMissionConfig", "DayActiveConfig",
                            "CentralPlainsMissionConfig", "LegionTaskConfig"}) {
    for (Row task : ConfigDataManager::table(TableName{table})) {
      const std::string target(task.text("jumpmodule", ""));
      const std::string page(task.text("reaches", ""));
      if (page.empty() || page == " ") continue;
      const bool isNew = seen.emplace(target, page).second;
      if (!isNew) continue;

      ScreenWays::toTask(task);
      const auto other = otherPages.find(page);
      const std::string& shown = other == otherPages.end() ? page : other->second;
      EXPECT_EQ(player.runSteps("wait 1\nexpect shown " + shown), "") << task.place();
      goHome();
      player.runSteps("wait 1");
    }
  }
}

TEST(WindowTest, theLoginFillsAWindowOfAnotherShape) {
  Play player;
  ASSERT_EQ(player.runSteps(R"(
frame 640 960
start login
resize 480 1040
wait 6
expect shown LoginPanel
)"),
            "");
  EXPECT_EQ(GameBaseState::current().getModule("LoginModule")->getMainPanel()->getPanelRoot().size(),
            Screen::layoutSize());
}

TEST(MemoryTest, thePhonesWarningReleasesClosedScreens) {
  Play player;
  ASSERT_EQ(player.runSteps(R"(
start
open ArenaModule
wait 1
close ArenaModule
wait 1
)"),
            "");
  EXPECT_TRUE(GameBaseState::current().getModule("ArenaModule"));

  sendEvent(SDL_APP_LOWMEMORY);
  ASSERT_EQ(player.runSteps("wait 0.1"), "");
  EXPECT_FALSE(GameBaseState::current().getModule("ArenaModule"));
}

}  // namespace
