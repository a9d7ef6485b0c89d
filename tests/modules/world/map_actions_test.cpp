// What a tap on the map leads to when the server's word comes late, and what is asked before an attack.
#include "component/widget/question.h"
#include "framework/config_data_manager.h"
#include "game/answering.h"
#include "game/modules/player.h"
#include "game/modules/world.h"
#include "game/proxy/war/city_war_proxy.h"
#include "modules/module_test.h"
#include "modules/player/bag/bag_module.h"
#include "modules/world/map/map_city_war_panel.h"
#include "modules/world/map/map_emperor_war_panel.h"
#include "modules/world/map/map_module.h"
#include "modules/world/map/map_player_info_panel.h"

namespace {

void addModules(ModuleRegistry& modules) {
  modules.add<BagModule>(Modules::BagModule);
  modules.add<MapModule>(Modules::MapModule);
}

class MapActionsTest : public ModuleTest {
 protected:
  MapActionsTest() : ModuleTest(addModules) {}
  MapModule& map() { return *static_cast<MapModule*>(state_.getModule(Modules::MapModule.name)); }
  void openMap() {
    open({Modules::MapModule.name});
    passTime(1);
    dropBoxes();
  }
  // Without a server the map's requests bring up a box that says so. Another box takes its place, and is closed.
  void dropBoxes() { state_.closeMessageBox(state_.showMessageBox({.content = ""})); }
  Node* box() { return state_.getGameLayer().getLayer(ModuleLayer::TOP_LAYER).child("UIMessageBox"); }
  void answer(int command, const Json& request) {
    for (auto& [said, message] : world_.handle(command, request)) receive(said, message.dump());
  }
  template <class P>
  bool isShown() {
    return map().getPanel<P>().isVisible();
  }
  static WorldTileInfo cityOf(uint64_t owner) {
    return {.x = 118,
            .y = 47,
            .tileType = WorldTileType::Building,
            .buildingInfo = WorldTileInfo::Building{.playerId = {owner}, .name = "张飞"}};
  }
};

TEST_F(MapActionsTest, aLateAnswerOpensNothingElsewhere) {
  openMap();
  const char* profile = R"({"rs": 0, "info": {"playerId": "77", "name": "张飞", "level": 20}})";
  map().actions.onTile(cityOf(77));
  receive(140001, R"({"rs": 0, "info": {"playerId": "78", "name": "别人"}})");
  EXPECT_FALSE(isShown<MapPlayerInfoPanel>()) << "asked for by another screen";
  receive(140001, profile);
  EXPECT_TRUE(isShown<MapPlayerInfoPanel>());
  map().getPanel<MapPlayerInfoPanel>().hideAtOnce();

  map().actions.onTile(cityOf(77));
  state_.openModule(Modules::BagModule);
  passTime(1);
  receive(140001, profile);
  EXPECT_FALSE(isShown<MapPlayerInfoPanel>()) << "he has gone on to another screen";
}

TEST_F(MapActionsTest, aLateAnswerAsksNothingElsewhere) {
  openMap();
  auto ask = [] {
    Question::ask(handler([] { return std::optional(Offer{.key = {1}, .content = "?", .onYes = {}}); }));
  };
  double tapped = Clock::seconds();
  passTime(1);
  state_.openModule(Modules::BagModule);
  passTime(1);
  {
    Answering late(tapped);
    ask();
    EXPECT_FALSE(box());
  }
  ask();
  EXPECT_TRUE(box());
}

TEST_F(MapActionsTest, aCitysPopupFollowsTheLegionOfWhoLooksAtIt) {
  openMap();
  map().actions.onTile(cityOf(77));
  receive(140001, R"({"rs": 0, "info": {"playerId": "77", "name": "张飞", "legion": "桃园义师"}})");
  Node& attack = map().getPanel<MapPlayerInfoPanel>().getPanelRoot().find("actions/others/attackBtn");
  EXPECT_TRUE(attack.isVisible());
  receive(20201, R"({"name": "桃园义师"})");
  EXPECT_FALSE(attack.isVisible()) << "he would not attack a mate any more";
}

TEST_F(MapActionsTest, aTownThatNobodyLooksAtAnyMoreIsLeftAlone) {
  openMap();
  Row town = ConfigDataManager::find(ConfigData::TownWarConfig, 2);
  Json at{{"x", town.num("dataX")}, {"y", town.num("dataY")}};
  WorldTileInfo tile{.x = town.num("dataX"), .y = town.num("dataY"), .tileType = WorldTileType::CityWar};
  map().actions.onTile(tile);
  answer(470000, at);
  EXPECT_TRUE(isShown<MapCityWarPanel>());
  map().getPanel<MapCityWarPanel>().hideAtOnce();

  map().actions.onTile(tile);
  state_.closeModule({Modules::MapModule});
  answer(470000, at);
  state_.openModule(Modules::MapModule);
  passTime(1);
  answer(470000, at);
  EXPECT_FALSE(isShown<MapCityWarPanel>());
}

TEST_F(MapActionsTest, anAttackAsksBeforeItEndsTheOwnTruce) {
  openMap();
  WorldTileInfo city = cityOf(77);
  map().actions.attackPlayer(city);
  EXPECT_FALSE(box());
  receive(ATTRIBUTES_CHANGED, R"({"diffs": [{"typeid": 91, "value": 1}]})");
  map().actions.attackPlayer(city);
  EXPECT_TRUE(box());
}

TEST_F(MapActionsTest, anImperialCityTellsOfTheNextWarWhenOneIsOver) {
  openMap();
  receive(550000, R"({"rs": 0, "cityInfo": {"cityId": 1, "cityStatus": 1}, "openTime": 1700000100})");
  EXPECT_FALSE(isShown<MapEmperorWarPanel>()) << "asked for by its own screen";
  map().show<MapEmperorWarPanel>();
  Node& next = map().getPanel<MapEmperorWarPanel>().getPanelRoot().find("peace/openTxt");
  EXPECT_TRUE(next.isVisible());
  receive(551000, R"({"rs": 0, "cityId": 1, "cityStatus": 4, "integralSpeed": 20})");
  receive(551000, R"({"rs": 0, "cityId": 1, "cityStatus": 1})");
  EXPECT_FALSE(next.isVisible()) << "the time of the war that is over";
  receive(550000, R"({"rs": 0, "cityInfo": {"cityId": 1, "cityStatus": 1}, "openTime": 1700000900})");
  EXPECT_TRUE(next.isVisible());
}

}  // namespace
