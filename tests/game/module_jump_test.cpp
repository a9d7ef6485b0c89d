#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "game/module_jump_manager.h"
#include "game/proxy/city/building_proxy.h"
#include "game/receive.h"
#include "game/recording_ui.h"
#include "game/text_words.h"
#include "platform/core/until_restart.h"

namespace {

using testing::Contains;
using testing::ElementsAre;

// Messages of TextWords.
constexpr int kNotBuilt = 356, kNeedsLegion = 915, kNeedsLevel = 831, kNotAvailable = 471002;

struct ModuleJumpTest : testing::Test {
  ModuleJumpTest() {
    GameProxys::create();
    logIn(R"("actorInfo": {"attrInfos": [{"typeid": 110, "value": 30}], "legionId": 7},
             "info": [{"type": 3, "members": [{"post": 1, "num": 0}, {"post": 2, "num": 50}]}])");
  }
  ~ModuleJumpTest() override { resetServices(); }

  // The city has a residence and two barracks. `more` is the rest of the snapshot.
  static void logIn(const std::string& more) {
    receive(LOGIN_SNAPSHOT, R"({"buildingInfos": [{"buildingType": 1, "index": 1, "level": 30},
      {"buildingType": 9, "index": 2, "level": 5}, {"buildingType": 9, "index": 3, "level": 4}], )" +
                                more + "}");
  }
  BuildingPos openedBuilding() const { return std::any_cast<BuildingPos>(ui.openedModules.back().extraMsg.data); }

  RecordingUi ui;
};

TEST_F(ModuleJumpTest, opensTheModuleAtItsPanel) {
  EXPECT_TRUE(ModuleJumpManager::jump("BagModule", "BagPanel"));
  EXPECT_EQ(ui.lastOpened(), "BagModule/BagPanel");

  EXPECT_TRUE(ModuleJumpManager::jump("ArenaModule", "ArenaMainPanel"));
  EXPECT_EQ(ui.lastOpened(), "ArenaModule/ArenaSqurePanel") << "the arena needs a team first";
  logIn(R"("actorInfo": {"attrInfos": [{"typeid": 110, "value": 30}]},
           "info": [{"type": 3, "members": [{"post": 1, "typeid": 101, "num": 50}]}])");
  EXPECT_TRUE(ModuleJumpManager::jump("ArenaModule", "ArenaMainPanel"));
  EXPECT_EQ(ui.lastOpened(), "ArenaModule/ArenaMainPanel");

  EXPECT_TRUE(ModuleJumpManager::jump("MainSceneModule1", "BuildingUpPanel"));
  EXPECT_THAT(ui.openedPanels, ElementsAre("MainSceneModule/BuildingUpPanel"));
}

TEST_F(ModuleJumpTest, goesToTheBuildingThatTheTargetNames) {
  constexpr int barracks = BuildingTypeConfig::BARRACK;
  EXPECT_TRUE(ModuleJumpManager::jump("BarrackModule9_3"));
  EXPECT_EQ(ui.lastOpened(), "BarrackModule/");
  EXPECT_EQ(openedBuilding(), (BuildingPos{barracks, 3}));
  EXPECT_TRUE(ModuleJumpManager::jump("BarrackModule9"));
  EXPECT_EQ(openedBuilding(), (BuildingPos{barracks, 2})) << "the one of the higher level";

  ui.openedModules.clear();
  EXPECT_FALSE(ModuleJumpManager::jump("MainSceneModule2", "MainScenePanel"));
  EXPECT_TRUE(ui.openedModules.empty());
  EXPECT_THAT(ui.messages, ElementsAre(TextWords::get(kNotBuilt)));

  EXPECT_FALSE(ModuleJumpManager::jump("MainSceneModule2", "BuildingUpPanel"));
  EXPECT_THAT(ui.openedPanels, ElementsAre("MainSceneModule/BuildingCreatePanel")) << "the mint has yet to be built";

  ui.messages.clear();
  receive(LOGIN_SNAPSHOT, R"({"buildingInfos": [{"buildingType": 1, "index": 1, "level": 2}]})");
  EXPECT_FALSE(ModuleJumpManager::jump("MainSceneModule2", "BuildingUpPanel"));
  EXPECT_THAT(ui.messages, ElementsAre(TextWords::get(kNotBuilt))) << "its lot isn't open yet";
}

TEST_F(ModuleJumpTest, refusesWhatThePlayerHasNotUnlocked) {
  logIn(R"("actorInfo": {"attrInfos": [{"typeid": 110, "value": 2}]})");
  EXPECT_FALSE(ModuleJumpManager::jump("LegionShopModule"));
  EXPECT_EQ(ui.messages.back(), TextWords::get(kNeedsLegion));
  EXPECT_FALSE(ModuleJumpManager::jump("PartsModule"));
  EXPECT_EQ(ui.messages.back(), TextWords::get(kNeedsLevel, 25, "军械坊"));
  EXPECT_FALSE(ModuleJumpManager::jump("RankModule"));
  EXPECT_TRUE(ui.openedModules.empty());
}

TEST_F(ModuleJumpTest, saysNoWhereThereIsNoScreen) {
  ui.missingModule = "CampaignModule";
  EXPECT_TRUE(ModuleJumpManager::jump("BagModule"));
  EXPECT_FALSE(ModuleJumpManager::jump("CampaignModule"));
  EXPECT_EQ(ui.lastOpened(), "BagModule/");
  EXPECT_THAT(ui.messages, ElementsAre(TextWords::get(kNotAvailable)));
}

TEST_F(ModuleJumpTest, clearsTheWayToTheWorldMap) {
  ui.shownModules = {"MainSceneModule", "ToolbarModule", "RoleInfoModule", "BagModule", "TaskModule"};
  EXPECT_TRUE(ModuleJumpManager::jump("MapModule"));
  EXPECT_THAT(ui.shownModules, ElementsAre("MainSceneModule", "ToolbarModule", "RoleInfoModule", "MapModule"));
  EXPECT_THAT(ui.shownBehind, Contains("TaskModule")) << "the clouds close over it";
}

}  // namespace
