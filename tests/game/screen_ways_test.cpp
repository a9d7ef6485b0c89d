#include "game/screen_ways.h"
#include "game/proxy/world/bandit_dungeon_proxy.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "framework/config_data_manager.h"
#include "game/modules/events.h"
#include "game/proxy/events/activity_proxy.h"
#include "game/receive.h"
#include "game/recording_ui.h"
#include "game/text_words.h"
#include "game/world_tile.h"
#include "platform/core/until_restart.h"

namespace {

using testing::ElementsAre;

// Messages of TextWords.
constexpr int kBanditsRest = 351, kBanditsAreGone = 352, kActivityIsNotOpen = 249992, kTaken = 1112;

struct ScreenWaysTest : testing::Test {
  ScreenWaysTest() {
    GameProxys::create();
    logInWithLegion(0);
  }
  ~ScreenWaysTest() override { resetServices(); }

  static void logInWithLegion(int legion) {  // 0: the player is in none
    receive(LOGIN_SNAPSHOT, R"({"actorInfo": {"attrInfos": [{"typeid": 110, "value": 30}], "legionId": )" +
                                std::to_string(legion) +
                                R"(}, "buildingInfos": [{"buildingType": 8, "index": 12, "level": 0}]})");
  }
  static Row dailyTask(int id) { return ConfigDataManager::find(ConfigData::DayActiveConfig, id); }

  RecordingUi ui;
};

TEST_F(ScreenWaysTest, leadToACampOfBanditsOrSayWhyThereIsNone) {
  const Row beatBandits = dailyTask(219);
  EXPECT_FALSE(ScreenWays::toTask(beatBandits));

  receive(BanditDungeonProxy::CAMPS_CHANGED,
          R"({"infos": [{"id": 1, "x": 118, "y": 43, "eventId": 5, "remainRestTime": 60}]})");
  EXPECT_FALSE(ScreenWays::toTask(beatBandits));
  EXPECT_THAT(ui.messages, ElementsAre(TextWords::get(kBanditsAreGone), TextWords::get(kBanditsRest)));
  EXPECT_TRUE(ui.openedModules.empty());

  receive(BanditDungeonProxy::CAMPS_CHANGED,
          R"({"infos": [{"id": 2, "x": 119, "y": 50, "eventId": 5, "remainRestTime": 0}]})");
  EXPECT_TRUE(ScreenWays::toTask(beatBandits));
  EXPECT_EQ(std::any_cast<WorldTile>(ui.openedModules.back().extraMsg.data), (WorldTile{119, 50}));
}

TEST_F(ScreenWaysTest, leadAPlayerWithoutALegionToOneThatHeCanJoin) {
  for (int forMembers : {209, 210, 211, 212, 213}) {
    EXPECT_TRUE(ScreenWays::toTask(dailyTask(forMembers)));
    EXPECT_EQ(ui.lastOpened(), "LegionApplyModule/LegionListPanel") << forMembers;
  }

  const Table withoutPageToJoin("goals.json", R"({"columns": {"ID": "number", "jumpmodule": "text", "reaches": "text"},
      "rows": [[2, "LegionSceneModule", "LegionSceneHallPanel"]]})");
  EXPECT_TRUE(ScreenWays::toTask(withoutPageToJoin.find(2)));
  EXPECT_EQ(ui.lastOpened(), "LegionApplyModule/LegionRecommendPanel");

  logInWithLegion(7);
  EXPECT_TRUE(ScreenWays::toTask(dailyTask(209)));
  EXPECT_EQ(ui.lastOpened(), "LegionHallModule/LegionHallPanel");
}

TEST_F(ScreenWaysTest, openTheActivityHallOnceAtTheGiftThatIsMeantWhileThereIsAny) {
  const Row takeGift = ConfigDataManager::find(ConfigData::MainMissionConfig, 1010);
  EXPECT_FALSE(ScreenWays::toTask(takeGift));

  receive(RegularActivities::REGULAR_LIST,
          R"({"activitys": [{"activityId": 105, "effectInfos": [{"sort": 1, "iscanget": 4}]}]})");
  EXPECT_FALSE(ScreenWays::toTask(takeGift));
  EXPECT_THAT(ui.messages, ElementsAre(TextWords::get(kActivityIsNotOpen), TextWords::get(kTaken)));
  EXPECT_TRUE(ui.openedModules.empty());

  receive(ActivityProxy::PROGRESS_MADE,
          R"({"activityInfo": [{"activityId": 105, "effectInfos": [{"sort": 1, "iscanget": 1}]}]})");
  EXPECT_TRUE(ScreenWays::toTask(takeGift));
  ASSERT_EQ(ui.openedModules.size(), 1u);
  EXPECT_EQ(ui.openedModules[0].extraMsg.get(Modules::GameActivityModule)->jumpToId, 105);
}

TEST_F(ScreenWaysTest, leadToWhereTheAcademyIsBuiltBeforeAnythingIsStudiedThere) {
  const Row study = dailyTask(216);
  EXPECT_TRUE(ScreenWays::toTask(study));
  EXPECT_EQ(ui.lastOpened(), "ScienceMuseumModule/ScienceBuildPanel");
}

}  // namespace
