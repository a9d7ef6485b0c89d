// The troop hub and its tabs, the team check and the garrison.
#include "component/screen/tap.h"
#include "component/widget/army/ui_team_mess_panel.h"
#include "component/widget/army/ui_war_book_fight.h"
#include "game/modules/army.h"
#include "game/proxy/army/team_proxy.h"
#include "game/text_words.h"
#include "modules/army/check_team/check_team_module.h"
#include "modules/army/station/station_module.h"
#include "modules/army/team/team_module.h"
#include "modules/army/team/team_set_panel.h"
#include "modules/army/team/team_work_panel.h"
#include "modules/module_test.h"
#include "platform/scene/layout.h"

namespace {

class TeamScreensTest : public ModuleTest {
 protected:
  TeamScreensTest()
      : ModuleTest([](ModuleRegistry& modules) {
          modules.add<CheckTeamModule>(Modules::CheckTeamModule);
          modules.add<StationModule>(Modules::StationModule);
          modules.add<TeamModule>(Modules::TeamModule);
        }) {}
  template <class P>
  P& panel(std::string_view module) {
    return static_cast<BasicModule*>(state_.getModule(module))->getPanel<P>();
  }
  static std::string text(Node& root, const char* path) { return root.find<Text>(path).text(); }
};

TEST_F(TeamScreensTest, aTeamIsArrangedByTouch) {
  open({Modules::TeamModule.name});
  Node& form = panel<TeamSetPanel>(Modules::TeamModule.name).getPanelRoot().find("form");
  EXPECT_TRUE(form.find("protectBtn")->isVisible());
  EXPECT_FALSE(form.find("fightBtn")->isVisible());
  Taps::press(form.find("maxFightBtn"));
  passTime(1);
  std::string before = text(form, "facts/menTxt");
  EXPECT_NE(before.front(), '0');
  EXPECT_TRUE(form.find("maxWeightBtn")->isVisible());
}

TEST_F(TeamScreensTest, theArmsOfATeamEarnItsWarBook) {
  open({});
  Node& strip = state_.getGameLayer().getLayer(ModuleLayer::UI_POP_LAYER).addChild(Layout::make("warBook"));
  auto showsFor = [&strip](std::initializer_list<int> kinds) {
    TeamSlots team{{.post = TeamSlot::ADVISER, .typeid_ = 3, .num = 1}};
    for (int kind : kinds) team.push_back({int(team.size()), kind, 10});
    UIWarBookFight::on(strip).updateUIBySelfData(team);
    return strip.isVisible();
  };
  receive(ATTRIBUTES_CHANGED, R"({"diffs": [{"typeid": 110, "value": 10}]})");
  EXPECT_FALSE(showsFor({101, 201})) << "war books come later";
  receive(ATTRIBUTES_CHANGED, R"({"diffs": [{"typeid": 110, "value": 60}]})");
  EXPECT_TRUE(showsFor({101, 102, 201}));
  EXPECT_EQ(text(strip, "skill1/levelTxt"), "0级") << "not learnt";
  EXPECT_FALSE(showsFor({101, 201, 301}));
  EXPECT_FALSE(showsFor({101}));
  EXPECT_TRUE(showsFor({301, 401}));
}

TEST_F(TeamScreensTest, anAttackOpensWithItsTarget) {
  open({});
  proxy<MarchProxy>().askMarchTime({1, 2});
  state_.openModule(Modules::TeamModule,
                    {.target = TeamOpen::Target::WORLD, .tile = {30, 40}, .otherCityStr = "铁矿", .subBattleType = 1});
  passTime(1);
  Node& form = panel<TeamSetPanel>(Modules::TeamModule.name).getPanelRoot().find("form");
  EXPECT_TRUE(form.find("fightBtn")->isVisible());
  EXPECT_FALSE(form.find("protectBtn")->isVisible());
  EXPECT_EQ(text(form, "facts/fact1/valueTxt"), "铁矿");
  receive(80012, R"({"rs": 0, "time": 90})");  // for the place that was asked about before
  EXPECT_NE(text(form, "facts/fact4/valueTxt"), "1m30s");
  auto& hub = panel<TeamPanel>(Modules::TeamModule.name);
  hub.selectTab("TeamWorkPanel");
  receive(80012, R"({"rs": 0, "time": 90})");
  hub.selectTab("TeamSetPanel");
  EXPECT_EQ(text(form, "facts/fact4/valueTxt"), "1m30s");
}

// When a city moves, the screen that prepares a team against it closes, and so does the one for its garrison.
TEST_F(TeamScreensTest, noTeamIsPreparedForACityThatHasMoved) {
  open({});
  constexpr WorldTile at{118, 47};
  auto tell = [](const std::string& tiles) {
    receive(80000, fmt::format(R"({{"rs": 0, "x": 118, "y": 47, "worldTileInfos": [{}]}})", tiles));
    passTime(1.5);
  };
  const char* city = R"({"x": 118, "y": 47, "tileType": 1, "buildingInfo": {"playerId": "77"}})";
  for (std::string_view screen : {Modules::TeamModule.name, Modules::StationModule.name}) {
    tell(city);
    if (screen == Modules::StationModule.name) {
      state_.openModule(Modules::StationModule, at);
    } else {
      state_.openModule(Modules::TeamModule, {.target = TeamOpen::Target::WORLD, .tile = at, .owner = {77}});
    }
    tell(city);
    EXPECT_TRUE(state_.isModuleShow(screen)) << screen;
    tell("");
    EXPECT_FALSE(state_.isModuleShow(screen)) << screen;
  }
}

TEST_F(TeamScreensTest, healedSoldiersTakeTheirPlacesAgain) {
  open({});
  receive(LOGIN_SNAPSHOT, R"({"buildingInfos": [{"buildingType": 1, "index": 1, "level": 20}],
                     "actorInfo": {"attrInfos": [{"typeid": 106, "value": 500}]},
                     "soldierList": [{"typeid": 101, "num": 40}, {"typeid": 201, "num": 5}],
                     "info": [{"type": 2, "members": [{"post": 1, "typeid": 101, "num": 300}]}]})");
  state_.openModule(Modules::TeamModule, {});
  passTime(1);
  Node& form = panel<TeamSetPanel>(Modules::TeamModule.name).getPanelRoot().find("form");
  auto men = [&form] { return text(form, "facts/menTxt").substr(0, 3); };
  EXPECT_EQ(men(), "40/");
  auto& hub = panel<TeamPanel>(Modules::TeamModule.name);
  hub.selectTab("TeamReparePanel");
  proxy<SoldierProxy>().updateSoldiersList({{101, 200}});
  passTime(0.5);
  hub.selectTab("TeamSetPanel");
  passTime(0.5);
  EXPECT_EQ(men(), "200");
  proxy<SoldierProxy>().updateSoldiersList({{101, 300}});  // soldiers come while the player looks on
  passTime(0.5);
  EXPECT_EQ(men(), "300");
  Taps::press(form.find("maxFightBtn"));  // the player arranges another team
  passTime(0.5);
  proxy<SoldierProxy>().updateSoldiersList({{101, 310}});
  passTime(0.5);
  EXPECT_EQ(men(), "305");
  proxy<SoldierProxy>().updateSoldiersList({{101, 20}});  // the others have left with another team
  passTime(0.5);
  EXPECT_EQ(men(), "25/");
  receive(ATTRIBUTES_CHANGED, R"({"diffs": [{"typeid": 106, "value": 600}]})");  // his command has grown
  passTime(0.1);
  EXPECT_EQ(text(form, "facts/menTxt"), "25/3000");
  hub.selectTab("TeamReparePanel");
  receive(ATTRIBUTES_CHANGED, R"({"diffs": [{"typeid": 106, "value": 700}]})");
  EXPECT_EQ(text(form, "facts/menTxt"), "25/3000") << "nobody sees it";
  hub.selectTab("TeamSetPanel");
  EXPECT_EQ(text(form, "facts/menTxt"), "25/3500") << "it has grown while he looked at another tab";
  state_.openModule(Modules::StationModule, WorldTile{118, 47});
  passTime(1);
  receive(ATTRIBUTES_CHANGED, R"({"diffs": [{"typeid": 106, "value": 800}]})");
  EXPECT_EQ(text(form, "facts/menTxt"), "25/3500") << "nobody sees it";
  state_.closeModule({std::string(Modules::StationModule.name)});
  passTime(1);
  EXPECT_EQ(text(form, "facts/menTxt"), "25/4000") << "it has grown behind another screen";
}

TEST_F(TeamScreensTest, aPostOpensWithItsBuildingWhileThePlayerLooksOn) {
  open({});
  receive(LOGIN_SNAPSHOT, R"({"buildingInfos": [{"buildingType": 1, "index": 1, "level": 19, "levelTime": 60}]})");
  state_.openModule(Modules::TeamModule, {});
  passTime(1);
  Node& lock = panel<TeamSetPanel>(Modules::TeamModule.name).getPanelRoot().find("form/board/post5/lockTxt");
  EXPECT_TRUE(lock.isVisible());
  receive(280002, R"({"buildingShortInfos": [{"buildingType": 1, "index": 1}]})");
  EXPECT_FALSE(lock.isVisible());
}

TEST_F(TeamScreensTest, marchesOfferWhatCanBeDone) {
  open({});
  receive(80003, R"({"list": [
    {"id": 1, "type": 1, "targetType": 2, "name": "铁矿", "level": 4, "x": 3, "y": 4, "totalTime": 600, "alreadyTime": 60},
    {"id": 2, "type": 3, "targetType": 2, "name": "农田", "totalTime": 900, "product": 2, "load": 1000},
    {"id": 3, "type": 2, "targetType": 1, "name": "曹操", "level": 20, "totalTime": 600}]})");
  state_.openModulePanel(Modules::TeamModule.name, {"TeamWorkPanel"});
  state_.openModule({Modules::TeamModule, {"TeamWorkPanel"}});
  passTime(1);
  auto& work = panel<TeamWorkPanel>(Modules::TeamModule.name);
  ListView& list = work.getPanelRoot().find("workListView");
  ASSERT_EQ(list.count(), 3);
  auto shows = [&](int row, const char* button) { return list.item(row)->find(button)->isVisible(); };
  EXPECT_TRUE(shows(0, "speedBtn") && shows(0, "retreatBtn") && !shows(0, "backBtn"));
  EXPECT_TRUE(!shows(1, "speedBtn") && !shows(1, "retreatBtn") && shows(1, "backBtn"));
  EXPECT_TRUE(shows(2, "speedBtn") && !shows(2, "retreatBtn"));
  EXPECT_EQ(text(*list.item(2), "nameTxt"), "曹操 Lv20");
  EXPECT_EQ(text(*list.item(0), "progress/num"), "8m59s");
  passTime(450);  // by then the team is too near to turn back
  EXPECT_FALSE(shows(0, "retreatBtn"));
}

}  // namespace
