#include "game/proxy/player/item_buff_proxy.h"
#include "game/proxy/world/world_proxy.h"

#include "game/global_config.h"
#include "game/proxy/city/city_test.h"
#include "game/proxy/start/system_proxy.h"
#include "game/proxy/world/road_proxy.h"
#include "game/receive.h"

namespace {

class WorldTest : public CityTest {
 protected:
  // What the server knows of the surroundings of a tile. What the list lacks is as it lies there by itself.
  static void receiveSurroundings(WorldTile centre, const std::vector<Json>& tiles) {
    receive(WorldProxy::GET_TILES, Json{{"rs", 0}, {"x", centre.x}, {"y", centre.y}, {"worldTileInfos", tiles}});
  }
  static WorldTile resourcePointNearTheCity() {
    for (int x = 116;; ++x) {
      for (int y = 41; y < 49; ++y)
        if (WorldLayout::getTileByPos(x, y)) return {x, y};
    }
  }

  WorldProxy& world_ = proxy<WorldProxy>();
};

TEST_F(WorldTest, whatTheServerSaysCoversTheGround) {
  logIn();
  EventCounter told(AppEvent::PROXY_WORLD_TILES);
  const WorldTile home = role_.getWorldTilePos();
  const WorldTile point = resourcePointNearTheCity();
  auto isPointHeld = [&] { return world_.tile(point).isPlayerRes; };
  EXPECT_EQ(world_.tile(point).tileType, WorldTileType::Resource);
  EXPECT_FALSE(isPointHeld());

  world_.requestTiles(home);
  passTime(0.2);
  EXPECT_EQ(told.last, home);
  ASSERT_TRUE(world_.tile(home).buildingInfo);
  EXPECT_EQ(world_.tile(home).buildingInfo->name, "刘备");

  const Json heldPoint{{"x", point.x}, {"y", point.y}, {"tileType", WorldTileType::Resource}, {"legionName", "魏"}};
  receiveSurroundings(home, {heldPoint});
  EXPECT_TRUE(isPointHeld());
  EXPECT_EQ(world_.tile(point).resInfo, WorldLayout::getTileByPos(point.x, point.y));
  EXPECT_FALSE(world_.tile(home).buildingInfo) << "the city has gone from there";

  // A player who has moved stands at his new place alone.
  auto cityAt = [](int x, int y) {
    return Json{{"x", x}, {"y", y}, {"tileType", WorldTileType::Building}, {"buildingInfo", {{"playerId", "77"}}}};
  };
  receiveSurroundings(home, {heldPoint, cityAt(home.x - 4, home.y)});
  receiveSurroundings({home.x + 9, home.y}, {cityAt(home.x + 9, home.y)});
  EXPECT_FALSE(world_.tile({home.x - 4, home.y}).buildingInfo);

  // An answer about another place says nothing of this one, until the player is far away.
  const WorldTile farAway{point.x + 30, point.y};
  receiveSurroundings({point.x + 9, point.y}, {});
  EXPECT_TRUE(isPointHeld());
  world_.setLastMoveTile(point);
  receiveSurroundings(farAway, {});
  EXPECT_TRUE(isPointHeld()) << "the map still shows it";
  world_.setLastMoveTile(farAway);
  receiveSurroundings(farAway, {});
  EXPECT_FALSE(isPointHeld());
}

TEST_F(WorldTest, aRecordThatLacksWhatStandsThereLeavesTheGround) {
  for (int type : {1, 3, 4, 5, 7, 99}) {
    const WorldTile at{300 + type % 4, 120};
    const WorldTileInfo ground = world_.tile(at);
    receiveSurroundings(at, {Json{{"x", at.x}, {"y", at.y}, {"tileType", type}}});
    EXPECT_EQ(world_.tile(at), ground) << type;
  }
}

TEST_F(WorldTest, otherAnswersChangeACity) {
  logIn();
  const WorldTile home = role_.getWorldTilePos();
  auto city = [&] { return world_.tile(home).buildingInfo; };
  world_.requestTiles(home);
  passTime(0.2);

  EventCounter told(AppEvent::PROXY_WORLD_TILES);
  receive(ItemBuffProxy::BUFFS_CHANGED,
          R"({"rs": 0, "allRefresh": 1, "itemBuffInfo": [{"type": 4, "powerId": 91, "remainTime": 60}]})");
  passTime(3);
  EXPECT_EQ(told.times, 1) << "the map draws the city anew once";
  EXPECT_EQ(city()->protect, 1);

  changeAttributes({{Power::POWER_level, 99}});
  EXPECT_EQ(city()->level, 99) << "as its label says on the map";

  world_.updateCity(home, 120, 300, 7);
  EXPECT_EQ(city()->degree, 120);
  EXPECT_EQ(city()->buildIcon, 7);

  world_.forgetAll();
  EXPECT_FALSE(city()) << "it was another account's city";
}

// A player who looks at the map hears of what changes there: once, until he has asked again.
TEST_F(WorldTest, theServerTellsThatTheViewIsOld) {
  logIn();
  EventCounter changed(AppEvent::PROXY_WORLD_CHANGED);
  auto& system = proxy<SystemProxy>();
  auto raiseLevel = [this] { server_.give({{GamePowerConfig::Resource, Power::POWER_level, 1}}); };  // the map shows it

  system.enterScene(GlobalConfig::WORLD_MAP);
  world_.requestTiles(role_.getWorldTilePos());
  passTime(3);
  EXPECT_EQ(changed.times, 0);
  raiseLevel();
  passTime(3);
  EXPECT_EQ(changed.times, 1);

  world_.requestTiles(role_.getWorldTilePos());
  passTime(2);
  system.leaveScene(GlobalConfig::WORLD_MAP);
  passTime(0.1);  // until the server knows that the player has left
  raiseLevel();
  passTime(3);
  EXPECT_EQ(changed.times, 1);
}

TEST_F(WorldTest, ownTeamsStayOnCrowdedRoads) {
  constexpr int setsOut = 1, isGone = 2;
  const Id stranger{99};
  logIn();
  auto tellThat = [](int change, int team, Id player) {
    receive(RoadProxy::MARCH_CHANGED,
            fmt::format(R"({{"type": {}, "teamInfo": {{"teamId": {}, "playerId": "{}", "totalTime": 600}}}})", change,
                        team, player.value));
  };
  auto isOnTheRoad = [](int team) {
    return std::ranges::count(proxy<RoadProxy>().getMarches(), team, &MarchLineInfo::teamId) == 1;
  };

  tellThat(setsOut, 1, role_.getPlayerId());
  for (int team = 2; team < 60; ++team) tellThat(setsOut, team, stranger);
  EXPECT_TRUE(isOnTheRoad(1) && isOnTheRoad(59));
  EXPECT_FALSE(isOnTheRoad(2)) << "the oldest of the others makes room";

  tellThat(isGone, 59, stranger);
  EXPECT_TRUE(isOnTheRoad(1) && isOnTheRoad(58));
  EXPECT_FALSE(isOnTheRoad(59)) << "it was called home";
}

TEST_F(WorldTest, aResourcePointIsJudgedByItsLoyaltyAndLevel) {
  EXPECT_EQ(WorldProxy::getColorByLoyalty(0), 1);
  EXPECT_EQ(WorldProxy::getPlusValueByLoyalty(0), 1);
  EXPECT_EQ(WorldProxy::getColorByLoyalty(500), 4);
  EXPECT_EQ(WorldProxy::getPlusValueByLoyalty(500), 1.2) << "a team gathers a fifth faster";

  EXPECT_EQ(WorldProxy::getSubBattleType(3), 1);
  EXPECT_EQ(WorldProxy::getSubBattleType(4), 2);
  EXPECT_EQ(WorldProxy::getSubBattleType(10), 0);
}

}  // namespace
