#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "game/module_jump_manager.h"
#include "game/proxy/city/building_proxy.h"
#include "game/text_words.h"
#include "platform/core/until_restart.h"
#include "receive.h"
#include "recording_ui.h"

namespace {

using testing::Contains;
using testing::ElementsAre;

struct ModuleJumpTest : testing::Test {
  ModuleJumpTest() {
    GameProxys::create();
    login(R"("actorInfo": {"attrInfos": [{"typeid": 110, "value": 30}], "legionId": 7},
             "info": [{"type": 3, "members": [{"post": 1, "num": 0}, {"post": 2, "num": 50}]}])");
  }
  ~ModuleJumpTest() override { resetServices(); }
  void login(const std::string& more) {
    receive(LOGIN_SNAPSHOT, R"({"buildingInfos": [{"buildingType": 1, "index": 1, "level": 30},
      {"buildingType": 9, "index": 2, "level": 5}, {"buildingType": 9, "index": 3, "level": 4}], )" +
                                more + "}");
  }
  std::string lastOpened() {
    return ui.openedModules.empty()
               ? ""
               : ui.openedModules.back().moduleName + "/" + ui.openedModules.back().extraMsg.panelName;
  }
  BuildingPos building() { return std::any_cast<BuildingPos>(ui.openedModules.back().extraMsg.data); }
  RecordingUi ui;
};

TEST_F(ModuleJumpTest, opensTheModuleAtItsPanel) {
  EXPECT_TRUE(ModuleJumpManager::jump("BagModule", "BagPanel"));
  EXPECT_EQ(lastOpened(), "BagModule/BagPanel");
  EXPECT_TRUE(ModuleJumpManager::jump("ArenaModule", "ArenaMainPanel"));
  EXPECT_EQ(lastOpened(), "ArenaModule/ArenaSqurePanel");  // the arena needs a team first
  login(R"("actorInfo": {"attrInfos": [{"typeid": 110, "value": 30}]},
           "info": [{"type": 3, "members": [{"post": 1, "typeid": 101, "num": 50}]}])");
  EXPECT_TRUE(ModuleJumpManager::jump("ArenaModule", "ArenaMainPanel"));
  EXPECT_EQ(lastOpened(), "ArenaModule/ArenaMainPanel");
  EXPECT_TRUE(ModuleJumpManager::jump("MainSceneModule1", "BuildingUpPanel"));
  EXPECT_THAT(ui.openedPanels, ElementsAre("MainSceneModule/BuildingUpPanel"));
}

TEST_F(ModuleJumpTest, goesToTheBuildingThatTheTargetNames) {
  EXPECT_TRUE(ModuleJumpManager::jump("BarrackModule9_3"));
  EXPECT_EQ(lastOpened(), "BarrackModule/");
  EXPECT_EQ(building(), (BuildingPos{9, 3}));
  EXPECT_TRUE(ModuleJumpManager::jump("BarrackModule9"));
  EXPECT_EQ(building(), (BuildingPos{9, 2}));  // the barracks of the higher level
  ui.openedModules.clear();
  EXPECT_FALSE(ModuleJumpManager::jump("MainSceneModule2", "MainScenePanel"));
  EXPECT_TRUE(ui.openedModules.empty());
  EXPECT_THAT(ui.messages, ElementsAre(TextWords::get(356)));
  EXPECT_FALSE(ModuleJumpManager::jump("MainSceneModule2", "BuildingUpPanel"));  // the mint has yet to be built
  EXPECT_THAT(ui.openedPanels, ElementsAre("MainSceneModule/BuildingCreatePanel"));
  ui.messages.clear();
  receive(LOGIN_SNAPSHOT,
          R"({"buildingInfos": [{"buildingType": 1, "index": 1, "level": 2}]})");  // its lot isn't open yet
  EXPECT_FALSE(ModuleJumpManager::jump("MainSceneModule2", "BuildingUpPanel"));
  EXPECT_THAT(ui.messages, ElementsAre(TextWords::get(356)));
}

TEST_F(ModuleJumpTest, refusesWhatThePlayerHasNotUnlocked) {
  login(R"("actorInfo": {"attrInfos": [{"typeid": 110, "value": 2}]})");
  EXPECT_FALSE(ModuleJumpManager::jump("LegionShopModule"));
  EXPECT_EQ(ui.messages.back(), TextWords::get(915));
  EXPECT_FALSE(ModuleJumpManager::jump("PartsModule"));
  EXPECT_EQ(ui.messages.back(), TextWords::get(831, 25, "军械坊"));
  EXPECT_FALSE(ModuleJumpManager::jump("RankModule"));
  EXPECT_TRUE(ui.openedModules.empty());
}

TEST_F(ModuleJumpTest, saysNoWhereThereIsNoScreen) {
  ui.missingModule = "CampaignModule";
  EXPECT_TRUE(ModuleJumpManager::jump("BagModule"));
  EXPECT_FALSE(ModuleJumpManager::jump("CampaignModule"));
  EXPECT_EQ(lastOpened(), "BagModule/");
  EXPECT_THAT(ui.messages, ElementsAre(TextWords::get(471002)));
}

TEST_F(ModuleJumpTest, clearsTheWayToTheWorldMap) {
  ui.shownModules = {"MainSceneModule", "ToolbarModule", "RoleInfoModule", "BagModule", "TaskModule"};
  EXPECT_TRUE(ModuleJumpManager::jump("MapModule"));
  EXPECT_THAT(ui.shownModules, ElementsAre("MainSceneModule", "ToolbarModule", "RoleInfoModule", "MapModule"));
  EXPECT_THAT(ui.shownBehind, Contains("TaskModule"));  // the clouds close over it
}

}  // namespace
