#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "game/module_jump_manager.h"
#include "platform/core/per_run.h"
#include "recording_ui.h"

namespace {

using testing::ElementsAre;

struct Rules : JumpRules {
  void refuse(int textWord) override { refusals.push_back(textWord); }
  bool hasLegion() const override { return legion; }
  bool hasArenaSquad() const override { return squad; }
  bool isFunctionUnLock(int id) override { return id != locked; }
  std::optional<Target> getBuildConfigByModuleName(const std::string& target) override {
    if (target == "BarrackModule9_3") return Target{"BarrackModule", BuildingPlace{9, 3}};
    if (target == "MainSceneModule2") return {};
    return Target{target, {}};
  }
  bool isBuildingOpen(BuildingPlace) override { return open; }
  void setBuildingPos(BuildingPlace place) override { current = place.ID; }

  std::vector<int> refusals;
  bool legion = true, squad = true, open = true;
  int locked = 0, current = 0;
};

struct ModuleJumpTest : testing::Test {
  ModuleJumpTest() { ModuleJumpManager::setRules(&rules); }
  ~ModuleJumpTest() override { endRun(); }
  std::string lastOpened() {
    return ui.opened.empty() ? "" : ui.opened.back().moduleName + "/" + ui.opened.back().extraMsg.panelName;
  }
  RecordingUi ui;
  Rules rules;
};

TEST_F(ModuleJumpTest, opensTheModuleAtItsPanel) {
  EXPECT_TRUE(ModuleJumpManager::jump("BagModule", "BagPanel"));
  EXPECT_EQ(lastOpened(), "BagModule/BagPanel");
  EXPECT_TRUE(ModuleJumpManager::jump("ArenaModule", "ArenaMainPanel"));
  EXPECT_EQ(lastOpened(), "ArenaModule/ArenaMainPanel");
  rules.squad = false;
  EXPECT_TRUE(ModuleJumpManager::jump("ArenaModule", "ArenaMainPanel"));
  EXPECT_EQ(lastOpened(), "ArenaModule/ArenaSqurePanel");
  EXPECT_TRUE(ModuleJumpManager::jump("MainSceneModule", "BuildingUpPanel"));
  EXPECT_THAT(ui.panels, ElementsAre("MainSceneModule/BuildingUpPanel"));
}

TEST_F(ModuleJumpTest, goesToTheBuildingThatTheTargetNames) {
  EXPECT_TRUE(ModuleJumpManager::jump("BarrackModule9_3"));
  EXPECT_EQ(lastOpened(), "BarrackModule/");
  EXPECT_EQ(rules.current, 3);
  ui.opened.clear();
  rules.open = false;
  EXPECT_FALSE(ModuleJumpManager::jump("BarrackModule9_3"));
  EXPECT_FALSE(ModuleJumpManager::jump("MainSceneModule2", "MainScenePanel"));
  EXPECT_TRUE(ui.opened.empty());
  EXPECT_THAT(rules.refusals, ElementsAre(356));
  EXPECT_FALSE(ModuleJumpManager::jump("MainSceneModule2", "BuildingUpPanel"));
  EXPECT_THAT(ui.panels, ElementsAre("MainSceneModule/BuildingCreatePanel"));
}

TEST_F(ModuleJumpTest, refusesWhatThePlayerHasNotUnlocked) {
  rules.legion = false;
  rules.locked = 12;
  EXPECT_FALSE(ModuleJumpManager::jump("LegionShopModule"));
  EXPECT_THAT(rules.refusals, ElementsAre(915));
  EXPECT_FALSE(ModuleJumpManager::jump("PartsModule"));
  EXPECT_TRUE(ui.opened.empty());
  EXPECT_TRUE(ModuleJumpManager::jump("RankModule"));
}

TEST_F(ModuleJumpTest, clearsTheWayToTheWorldMap) {
  ui.shown = {"MainSceneModule", "ToolbarModule", "RoleInfoModule", "BagModule", "TaskModule"};
  EXPECT_TRUE(ModuleJumpManager::jump("MapModule"));
  EXPECT_THAT(ui.shown, ElementsAre("MainSceneModule", "ToolbarModule", "RoleInfoModule", "MapModule"));
}

}  // namespace
