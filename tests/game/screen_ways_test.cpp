#include "game/screen_ways.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "framework/config_data_manager.h"
#include "game/modules/events.h"
#include "game/proxy/events/activity_proxy.h"
#include "game/text_words.h"
#include "game/world_tile.h"
#include "platform/core/until_restart.h"
#include "receive.h"
#include "recording_ui.h"

namespace {

using testing::ElementsAre;

struct ScreenWaysTest : testing::Test {
  ScreenWaysTest() {
    GameProxys::create();
    login("0");
  }
  ~ScreenWaysTest() override { resetServices(); }
  static void login(const std::string& legion) {
    receive(LOGIN_SNAPSHOT, R"({"actorInfo": {"attrInfos": [{"typeid": 110, "value": 30}], "legionId": )" + legion +
                                R"(}, "buildingInfos": [{"buildingType": 8, "index": 12, "level": 0}]})");
  }
  static Row daily(int id) { return ConfigDataManager::find(ConfigData::DayActiveConfig, id); }
  std::string lastOpened() {
    return ui.openedModules.back().moduleName + "/" + ui.openedModules.back().extraMsg.panelName;
  }
  RecordingUi ui;
};

TEST_F(ScreenWaysTest, leadToACampOfBanditsOrSayWhyThereIsNone) {
  constexpr int beatBandits = 219;
  EXPECT_FALSE(ScreenWays::toTask(daily(beatBandits)));
  receive(340002, R"({"infos": [{"id": 1, "x": 118, "y": 43, "eventId": 5, "remainRestTime": 60}]})");
  EXPECT_FALSE(ScreenWays::toTask(daily(beatBandits)));
  EXPECT_THAT(ui.messages, ElementsAre(TextWords::get(352), TextWords::get(351)));
  EXPECT_TRUE(ui.openedModules.empty());
  receive(340002, R"({"infos": [{"id": 2, "x": 119, "y": 50, "eventId": 5, "remainRestTime": 0}]})");
  EXPECT_TRUE(ScreenWays::toTask(daily(beatBandits)));
  EXPECT_EQ(std::any_cast<WorldTile>(ui.openedModules.back().extraMsg.data), (WorldTile{119, 50}));
}

TEST_F(ScreenWaysTest, leadToALegionWhoHasNone) {
  for (int task : {209, 210, 211, 212, 213}) {
    EXPECT_TRUE(ScreenWays::toTask(daily(task)));
    EXPECT_EQ(lastOpened(), "LegionApplyModule/LegionListPanel") << task;
  }
  const Table withoutColumn("goals.json", R"({"columns": {"ID": "number", "jumpmodule": "text", "reaches": "text"},
      "rows": [[2, "LegionSceneModule", "LegionSceneHallPanel"]]})");
  EXPECT_TRUE(ScreenWays::toTask(withoutColumn.find(2)));
  EXPECT_EQ(lastOpened(), "LegionApplyModule/LegionRecommendPanel");
  login("7");
  EXPECT_TRUE(ScreenWays::toTask(daily(209)));
  EXPECT_EQ(lastOpened(), "LegionHallModule/LegionHallPanel");
}

TEST_F(ScreenWaysTest, openTheActivityHallOnceAtTheGiftThatIsMeantWhileThereIsAny) {
  const Row takeGift = ConfigDataManager::find(ConfigData::MainMissionConfig, 1010);
  EXPECT_FALSE(ScreenWays::toTask(takeGift));
  receive(230000, R"({"activitys": [{"activityId": 105, "effectInfos": [{"sort": 1, "iscanget": 4}]}]})");
  EXPECT_FALSE(ScreenWays::toTask(takeGift));
  EXPECT_THAT(ui.messages, ElementsAre(TextWords::get(249992), TextWords::get(1112)));
  EXPECT_TRUE(ui.openedModules.empty());
  receive(230007, R"({"activityInfo": [{"activityId": 105, "effectInfos": [{"sort": 1, "iscanget": 1}]}]})");
  EXPECT_TRUE(ScreenWays::toTask(takeGift));
  ASSERT_EQ(ui.openedModules.size(), 1u);
  EXPECT_EQ(ui.openedModules[0].extraMsg.get(Modules::GameActivityModule)->jumpToId, 105);
}

TEST_F(ScreenWaysTest, leadToWhereTheAcademyIsBuiltBeforeAnythingIsStudiedThere) {
  constexpr int study = 216;
  EXPECT_TRUE(ScreenWays::toTask(daily(study)));
  EXPECT_EQ(lastOpened(), "ScienceMuseumModule/ScienceBuildPanel");
}

}  // namespace
