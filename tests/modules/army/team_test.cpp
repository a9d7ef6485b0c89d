// The troop hub and its tabs, the team check and the garrison.
#include "component/screen/tap.h"
#include "component/widget/army/ui_war_book_fight.h"
#include "game/modules/army.h"
#include "game/proxy/army/team_proxy.h"
#include "game/proxy/city/building_proxy.h"
#include "game/proxy/world/world_proxy.h"
#include "modules/army/team/team_module.h"
#include "modules/army/team/team_set_panel.h"
#include "modules/army/team/team_work_panel.h"
#include "modules/module_test.h"
#include "platform/scene/layout.h"

namespace {

using Power = PlayerPowerDefine;

// Rows of ArmKindsConfig.
constexpr int kInfantry = 101, kInfantryOfGrade2 = 102, kCavalry = 201, kSpearmen = 301, kArchers = 401;

class TeamScreensTest : public ModuleTest {
 protected:
  template <class P>
  P& hubPanel() {
    return screen(Modules::TeamModule).getPanel<P>();
  }
  Node& form() { return hubPanel<TeamSetPanel>().getPanelRoot().find("form"); }  // where a team is prepared
};

TEST_F(TeamScreensTest, aTeamIsArrangedByTouch) {
  open({Modules::TeamModule});
  EXPECT_TRUE(form().find("protectBtn")->isVisible());
  EXPECT_FALSE(form().find("fightBtn")->isVisible());

  Taps::press(form().find("maxFightBtn"));
  passTime(1);
  const std::string men = textOf(form(), "facts/menTxt");
  EXPECT_NE(men.front(), '0');
  EXPECT_TRUE(form().find("maxWeightBtn")->isVisible());
}

TEST_F(TeamScreensTest, theArmsOfATeamEarnItsWarBook) {
  open({});
  Node& warBook = state_.getGameLayer().getLayer(ModuleLayer::UI_POP_LAYER).addChild(Layout::make("warBook"));
  auto isShownFor = [&warBook](std::initializer_list<int> kinds) {
    TeamSlots team{{.post = TeamSlot::ADVISER, .typeid_ = 3, .num = 1}};
    for (int kind : kinds) {
      const int post = int(team.size());
      team.push_back({post, kind, 10});
    }
    UIWarBookFight::on(warBook).updateUIBySelfData(team);
    return warBook.isVisible();
  };

  changeAttributes({{Power::POWER_level, 10}});
  EXPECT_FALSE(isShownFor({kInfantry, kCavalry})) << "war books come later";

  changeAttributes({{Power::POWER_level, 60}});
  EXPECT_TRUE(isShownFor({kInfantry, kInfantryOfGrade2, kCavalry}));
  EXPECT_EQ(textOf(warBook, "skill1/levelTxt"), "0级") << "not learnt";
  EXPECT_FALSE(isShownFor({kInfantry, kCavalry, kSpearmen}));
  EXPECT_FALSE(isShownFor({kInfantry}));
  EXPECT_TRUE(isShownFor({kSpearmen, kArchers}));
}

TEST_F(TeamScreensTest, anAttackOpensWithItsTarget) {
  open({});
  proxy<MarchProxy>().askMarchTime({1, 2});
  state_.openModule(Modules::TeamModule,
                    {.target = TeamOpen::Target::WORLD, .tile = {30, 40}, .otherCityStr = "铁矿", .subBattleType = 1});
  passTime(1);
  EXPECT_TRUE(form().find("fightBtn")->isVisible());
  EXPECT_FALSE(form().find("protectBtn")->isVisible());
  EXPECT_EQ(textOf(form(), "facts/fact1/valueTxt"), "铁矿");

  receive(MarchProxy::ASK_MARCH_TIME, R"({"rs": 0, "time": 90})");
  EXPECT_NE(textOf(form(), "facts/fact4/valueTxt"), "1m30s") << "that is the way to the place asked about before";

  auto& hub = hubPanel<TeamPanel>();
  hub.selectTab("TeamWorkPanel");
  receive(MarchProxy::ASK_MARCH_TIME, R"({"rs": 0, "time": 90})");
  hub.selectTab("TeamSetPanel");
  EXPECT_EQ(textOf(form(), "facts/fact4/valueTxt"), "1m30s");
}

// When a city moves, the screen that prepares a team against it closes, and so does the one for its garrison.
TEST_F(TeamScreensTest, noTeamIsPreparedForACityThatHasMoved) {
  open({});
  constexpr WorldTile place{118, 47};
  auto showMapWith = [](const Json& tiles) {
    receive(WorldProxy::GET_TILES, Json{{"rs", 0}, {"x", place.x}, {"y", place.y}, {"worldTileInfos", tiles}});
    passTime(1.5);
  };
  const Json city{{"x", place.x}, {"y", place.y}, {"tileType", 1}, {"buildingInfo", {{"playerId", "77"}}}};
  for (std::string_view screen : {Modules::TeamModule.name, Modules::StationModule.name}) {
    showMapWith(Json::array({city}));
    if (screen == Modules::StationModule.name) {
      state_.openModule(Modules::StationModule, place);
    } else {
      state_.openModule(Modules::TeamModule, {.target = TeamOpen::Target::WORLD, .tile = place, .owner = {77}});
    }
    showMapWith(Json::array({city}));
    EXPECT_TRUE(state_.isModuleShow(screen)) << screen;

    showMapWith(Json::array());
    EXPECT_FALSE(state_.isModuleShow(screen)) << screen;
  }
}

TEST_F(TeamScreensTest, aTeamBeingPreparedFollowsTheSoldiersAndTheCommand) {
  open({});
  // The team that defends the city has 300 infantry, but only 40 of them are here.
  receive(LOGIN_SNAPSHOT, R"({"buildingInfos": [{"buildingType": 1, "index": 1, "level": 20}],
                              "actorInfo": {"attrInfos": [{"typeid": 106, "value": 500}]},
                              "soldierList": [{"typeid": 101, "num": 40}, {"typeid": 201, "num": 5}],
                              "info": [{"type": 2, "members": [{"post": 1, "typeid": 101, "num": 300}]}]})");
  state_.openModule(Modules::TeamModule, {});
  passTime(1);
  auto& hub = hubPanel<TeamPanel>();
  auto menAndRoom = [this] { return textOf(form(), "facts/menTxt"); };  // "25/3000"
  auto men = [&] { return std::stoi(menAndRoom()); };
  auto setInfantry = [](int count) { proxy<SoldierProxy>().updateSoldiersList({{kInfantry, count}}); };
  EXPECT_EQ(men(), 40);

  hub.selectTab("TeamReparePanel");
  setInfantry(200);
  passTime(0.5);
  hub.selectTab("TeamSetPanel");
  passTime(0.5);
  EXPECT_EQ(men(), 200) << "some were healed on another tab";

  setInfantry(300);
  passTime(0.5);
  EXPECT_EQ(men(), 300) << "some came while the player looked on";

  Taps::press(form().find("maxFightBtn"));  // the player arranges another team
  passTime(0.5);
  setInfantry(310);
  passTime(0.5);
  EXPECT_EQ(men(), 305);

  setInfantry(20);
  passTime(0.5);
  EXPECT_EQ(men(), 25) << "the others have left with another team";

  changeAttributes({{Power::POWER_command, 600}});
  passTime(0.1);
  EXPECT_EQ(menAndRoom(), "25/3000");

  hub.selectTab("TeamReparePanel");
  changeAttributes({{Power::POWER_command, 700}});
  EXPECT_EQ(menAndRoom(), "25/3000") << "nobody sees it";
  hub.selectTab("TeamSetPanel");
  EXPECT_EQ(menAndRoom(), "25/3500") << "the command has grown while the player looked at another tab";

  state_.openModule(Modules::StationModule, WorldTile{118, 47});
  passTime(1);
  changeAttributes({{Power::POWER_command, 800}});
  EXPECT_EQ(menAndRoom(), "25/3500") << "nobody sees it";
  state_.closeModule(Modules::StationModule);
  passTime(1);
  EXPECT_EQ(menAndRoom(), "25/4000") << "the command has grown behind another screen";
}

TEST_F(TeamScreensTest, aPostOpensWithItsBuildingWhileThePlayerLooksOn) {
  open({});
  receive(LOGIN_SNAPSHOT, R"({"buildingInfos": [{"buildingType": 1, "index": 1, "level": 19, "levelTime": 60}]})");
  state_.openModule(Modules::TeamModule, {});
  passTime(1);
  Node& lock = form().find("board/post5/lockTxt");
  EXPECT_TRUE(lock.isVisible());

  receive(BuildingProxy::CONFIRM_UPGRADES, R"({"buildingShortInfos": [{"buildingType": 1, "index": 1}]})");
  EXPECT_FALSE(lock.isVisible());
}

TEST_F(TeamScreensTest, marchesOfferWhatCanBeDone) {
  open({});
  receive(MarchProxy::TEAMS_CHANGED, R"({"list": [
    {"id": 1, "type": 1, "targetType": 2, "name": "铁矿", "level": 4, "x": 3, "y": 4, "totalTime": 600, "alreadyTime": 60},
    {"id": 2, "type": 3, "targetType": 2, "name": "农田", "totalTime": 900, "product": 2, "load": 1000},
    {"id": 3, "type": 2, "targetType": 1, "name": "曹操", "level": 20, "totalTime": 600}]})");
  state_.openModule({Modules::TeamModule, {"TeamWorkPanel"}});
  passTime(1);
  ListView& list = hubPanel<TeamWorkPanel>().getPanelRoot().find("workListView");
  ASSERT_EQ(list.count(), 3);

  enum Row { ATTACKS, GATHERS, RETURNS };
  auto offers = [&](Row team, const char* button) { return list.item(team)->find(button)->isVisible(); };
  EXPECT_TRUE(offers(ATTACKS, "speedBtn") && offers(ATTACKS, "retreatBtn") && !offers(ATTACKS, "backBtn"));
  EXPECT_TRUE(!offers(GATHERS, "speedBtn") && !offers(GATHERS, "retreatBtn") && offers(GATHERS, "backBtn"));
  EXPECT_TRUE(offers(RETURNS, "speedBtn") && !offers(RETURNS, "retreatBtn"));
  EXPECT_EQ(textOf(*list.item(RETURNS), "nameTxt"), "曹操 Lv20");
  EXPECT_EQ(textOf(*list.item(ATTACKS), "progress/num"), "8m59s");

  passTime(450);
  EXPECT_FALSE(offers(ATTACKS, "retreatBtn")) << "by then the team is too near to turn back";
}

}  // namespace
