// What a tap on the map leads to when the server's word comes late, and what is asked before an attack.
#include "component/widget/question.h"
#include "framework/config_data_manager.h"
#include "game/answering.h"
#include "game/modules/player.h"
#include "game/modules/world.h"
#include "game/proxy/war/city_war_proxy.h"
#include "modules/module_test.h"
#include "modules/world/map/map_city_war_panel.h"
#include "modules/world/map/map_emperor_war_panel.h"
#include "modules/world/map/map_module.h"
#include "modules/world/map/map_player_info_panel.h"

namespace {

class MapActionsTest : public ModuleTest {
 protected:
  MapModule& map() { return static_cast<MapModule&>(screen(Modules::MapModule)); }
  void openMap() {
    open({Modules::MapModule});
    passTime(1);
    closeMessageBox();
  }
  // Without a server the map's requests bring up a box that says so. Another box takes its place, and is closed.
  void closeMessageBox() { state_.closeMessageBox(state_.showMessageBox({.content = ""})); }
  bool isMessageBoxShown() { return state_.getGameLayer().getLayer(ModuleLayer::TOP_LAYER).child("UIMessageBox"); }
  template <class P>
  bool isShown() {
    return map().isShown<P>();
  }

  // The city of 张飞, whose id is 77.
  static WorldTileInfo otherCity() {
    return {.x = 118,
            .y = 47,
            .tileType = WorldTileType::Building,
            .buildingInfo = WorldTileInfo::Building{.playerId = {77}, .name = "张飞"}};
  }
};

TEST_F(MapActionsTest, aLateAnswerOpensNothingElsewhere) {
  openMap();
  const char* ownerOfCity = R"({"rs": 0, "info": {"playerId": "77", "name": "张飞", "level": 20}})";
  map().actions.onTile(otherCity());
  receive(ChatProxy::ASK_ABOUT_PLAYER, R"({"rs": 0, "info": {"playerId": "78", "name": "别人"}})");
  EXPECT_FALSE(isShown<MapPlayerInfoPanel>()) << "another screen has asked about that player";
  receive(ChatProxy::ASK_ABOUT_PLAYER, ownerOfCity);
  EXPECT_TRUE(isShown<MapPlayerInfoPanel>());
  map().getPanel<MapPlayerInfoPanel>().hideAtOnce();

  map().actions.onTile(otherCity());
  state_.openModule(Modules::BagModule);
  passTime(1);
  receive(ChatProxy::ASK_ABOUT_PLAYER, ownerOfCity);
  EXPECT_FALSE(isShown<MapPlayerInfoPanel>()) << "the player has gone on to another screen";
}

TEST_F(MapActionsTest, aLateAnswerAsksNothingElsewhere) {
  openMap();
  auto askQuestion = [] {
    Question::ask(handler([] { return std::optional(Offer{.key = {1}, .content = "?", .onYes = {}}); }));
  };

  const double tappedAt = Clock::seconds();
  passTime(1);
  state_.openModule(Modules::BagModule);
  passTime(1);
  {
    const Answering late(tappedAt);
    askQuestion();
    EXPECT_FALSE(isMessageBoxShown());
  }

  askQuestion();
  EXPECT_TRUE(isMessageBoxShown());
}

TEST_F(MapActionsTest, aCitysPopupFollowsTheLegionOfThePlayerWhoLooksAtIt) {
  openMap();
  map().actions.onTile(otherCity());
  receive(ChatProxy::ASK_ABOUT_PLAYER,
          R"({"rs": 0, "info": {"playerId": "77", "name": "张飞", "legion": "桃园义师"}})");
  Node& attack = map().getPanel<MapPlayerInfoPanel>().getPanelRoot().find("actions/others/attackBtn");
  EXPECT_TRUE(attack.isVisible());

  receive(RoleProxy::LEGION_NAME_CHANGED, R"({"name": "桃园义师"})");
  EXPECT_FALSE(attack.isVisible()) << "now it is a mate's city";
}

TEST_F(MapActionsTest, aTownThatNobodyLooksAtAnyMoreIsLeftAlone) {
  openMap();
  const Row town = ConfigDataManager::find(ConfigData::TownWarConfig, 2);
  const Json place{{"x", town.num("dataX")}, {"y", town.num("dataY")}};
  const WorldTileInfo tile{.x = town.num("dataX"), .y = town.num("dataY"), .tileType = WorldTileType::CityWar};
  map().actions.onTile(tile);
  letServerAnswer(CityWarProxy::GET_TOWN, place);
  EXPECT_TRUE(isShown<MapCityWarPanel>());
  map().getPanel<MapCityWarPanel>().hideAtOnce();

  map().actions.onTile(tile);
  state_.closeModule(Modules::MapModule);
  letServerAnswer(CityWarProxy::GET_TOWN, place);
  state_.openModule(Modules::MapModule);
  passTime(1);
  letServerAnswer(CityWarProxy::GET_TOWN, place);
  EXPECT_FALSE(isShown<MapCityWarPanel>());
}

TEST_F(MapActionsTest, anAttackAsksBeforeItEndsTheOwnTruce) {
  openMap();
  map().actions.attackPlayer(otherCity());
  EXPECT_FALSE(isMessageBoxShown());

  changeAttributes({{PlayerPowerDefine::POWER_notFightState, 1}});
  map().actions.attackPlayer(otherCity());
  EXPECT_TRUE(isMessageBoxShown());
}

TEST_F(MapActionsTest, anImperialCityTellsOfTheNextWarWhenOneIsOver) {
  openMap();
  receive(EmperorCityProxy::GET_CITY,
          R"({"rs": 0, "cityInfo": {"cityId": 1, "cityStatus": 1}, "openTime": 1700000100})");
  EXPECT_FALSE(isShown<MapEmperorWarPanel>()) << "the city's own screen has asked for it";

  map().show<MapEmperorWarPanel>();
  Node& nextWar = map().getPanel<MapEmperorWarPanel>().getPanelRoot().find("peace/openTxt");
  EXPECT_TRUE(nextWar.isVisible());

  const Json atWar{{"rs", 0}, {"cityId", 1}, {"cityStatus", EmperorCityInfo::AT_WAR}, {"integralSpeed", 20}};
  const Json atPeace{{"rs", 0}, {"cityId", 1}, {"cityStatus", EmperorCityInfo::PEACE}};
  receive(EmperorCityProxy::CITY_CHANGED, atWar);
  receive(EmperorCityProxy::CITY_CHANGED, atPeace);
  EXPECT_FALSE(nextWar.isVisible()) << "the client only knows when the last war began";

  receive(EmperorCityProxy::GET_CITY,
          R"({"rs": 0, "cityInfo": {"cityId": 1, "cityStatus": 1}, "openTime": 1700000900})");
  EXPECT_TRUE(nextWar.isVisible());
}

}  // namespace
