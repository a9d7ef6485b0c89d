#include "game/proxy/world/world_proxy.h"

#include "game/global_config.h"
#include "game/proxy/city/city_test.h"
#include "game/proxy/start/system_proxy.h"
#include "game/proxy/world/road_proxy.h"
#include "game/receive.h"

namespace {

using testing::ElementsAre;

class WorldTest : public CityTest {
 protected:
  WorldProxy& world_ = proxy<WorldProxy>();
  // A free resource point near the own city.
  WorldTile point() const {
    for (int x = 116;; ++x) {
      for (int y = 41; y < 49; ++y)
        if (WorldLayout::getTileByPos(x, y)) return {x, y};
    }
  }
  std::string answer(WorldTile centre, const std::string& tiles) const {
    return fmt::format(R"({{"rs": 0, "x": {}, "y": {}, "worldTileInfos": [{}]}})", centre.x, centre.y, tiles);
  }
};

TEST_F(WorldTest, whatTheServerSaysCoversTheGround) {
  logIn();
  EventCounter tiles(AppEvent::PROXY_WORLD_TILES);
  WorldTile home = role_.getWorldTilePos();
  WorldTile at = point();
  EXPECT_EQ(world_.tile(at.x, at.y).tileType, WorldTileType::Resource);
  EXPECT_FALSE(world_.tile(at.x, at.y).isPlayerRes);
  world_.requestTiles(home);
  passTime(0.2);
  EXPECT_EQ(tiles.last, home);
  ASSERT_TRUE(world_.tile(home.x, home.y).buildingInfo);
  EXPECT_EQ(world_.tile(home.x, home.y).buildingInfo->name, "刘备");

  std::string held = fmt::format(R"({{"x": {}, "y": {}, "tileType": 2, "legionName": "魏"}})", at.x, at.y);
  receive(80000, answer(home, held));
  EXPECT_TRUE(world_.tile(at.x, at.y).isPlayerRes);
  EXPECT_EQ(world_.tile(at.x, at.y).resInfo, WorldLayout::getTileByPos(at.x, at.y));
  EXPECT_FALSE(world_.tile(home.x, home.y).buildingInfo) << "the city has gone from there";
  // A player who has moved stands at his new place alone.
  const char* city = R"({{"x": {}, "y": {}, "tileType": 1, "buildingInfo": {{"playerId": "77"}}}})";
  receive(80000, answer(home, held + ", " + fmt::format(fmt::runtime(city), home.x - 4, home.y)));
  receive(80000, answer({home.x + 9, home.y}, fmt::format(fmt::runtime(city), home.x + 9, home.y)));
  EXPECT_FALSE(world_.tile(home.x - 4, home.y).buildingInfo);
  // An answer about another place says nothing of this one, until the player is far away.
  receive(80000, answer({at.x + 9, at.y}, ""));
  EXPECT_TRUE(world_.tile(at.x, at.y).isPlayerRes);
  world_.setLastMoveTile(at);
  receive(80000, answer({at.x + 30, at.y}, ""));
  EXPECT_TRUE(world_.tile(at.x, at.y).isPlayerRes) << "the map still shows it";
  world_.setLastMoveTile({at.x + 30, at.y});
  receive(80000, answer({at.x + 30, at.y}, ""));
  EXPECT_FALSE(world_.tile(at.x, at.y).isPlayerRes);
}

TEST_F(WorldTest, aRecordThatLacksWhatStandsThereLeavesTheGround) {
  for (int type : {1, 3, 4, 5, 7, 99}) {
    WorldTile at{300 + type % 4, 120};
    WorldTileInfo before = world_.tile(at.x, at.y);
    receive(80000, answer(at, fmt::format(R"({{"x": {}, "y": {}, "tileType": {}}})", at.x, at.y, type)));
    EXPECT_EQ(world_.tile(at.x, at.y), before) << type;
  }
}

TEST_F(WorldTest, otherAnswersChangeACity) {
  logIn();
  WorldTile home = role_.getWorldTilePos();
  world_.requestTiles(home);
  passTime(0.2);
  EventCounter tiles(AppEvent::PROXY_WORLD_TILES);
  receive(90003, R"({"rs": 0, "allRefresh": 1, "itemBuffInfo": [{"type": 4, "powerId": 91, "remainTime": 60}]})");
  passTime(3);
  EXPECT_EQ(tiles.times, 1) << "the map draws the city anew once";
  EXPECT_EQ(world_.tile(home.x, home.y).buildingInfo->protect, 1);
  receive(ATTRIBUTES_CHANGED, R"({"diffs": [{"typeid": 110, "value": 99}]})");
  EXPECT_EQ(world_.tile(home.x, home.y).buildingInfo->level, 99) << "as its label says on the map";
  world_.updateCity(home, 120, 300, 7);
  EXPECT_EQ(world_.tile(home.x, home.y).buildingInfo->degree, 120);
  EXPECT_EQ(world_.tile(home.x, home.y).buildingInfo->buildIcon, 7);
  world_.forgetAll();
  EXPECT_FALSE(world_.tile(home.x, home.y).buildingInfo) << "it was another account's city";
}

// A player who looks at the map hears of what changes there: once, until he has asked again.
TEST_F(WorldTest, theServerTellsThatTheViewIsOld) {
  logIn();
  EventCounter changed(AppEvent::PROXY_WORLD_CHANGED);
  auto& system = proxy<SystemProxy>();
  system.enterScene(GlobalConfig::WORLD_MAP);
  world_.requestTiles(role_.getWorldTilePos());
  passTime(3);
  EXPECT_EQ(changed.times, 0);
  server_.give({{GamePowerConfig::Resource, Power::POWER_level, 1}});
  passTime(3);
  EXPECT_EQ(changed.times, 1);
  world_.requestTiles(role_.getWorldTilePos());
  passTime(2);
  system.leaveScene(GlobalConfig::WORLD_MAP);
  passTime(0.1);  // until the server knows that he has left
  server_.give({{GamePowerConfig::Resource, Power::POWER_level, 1}});
  passTime(3);
  EXPECT_EQ(changed.times, 1);
}

TEST_F(WorldTest, ownTeamsStayOnCrowdedRoads) {
  logIn();
  constexpr int sets = 1, removes = 2;
  auto tell = [](int type, int team, Id player) {
    receive(80101, fmt::format(R"({{"type": {}, "teamInfo": {{"teamId": {}, "playerId": "{}", "totalTime": 600}}}})",
                               type, team, player.value));
  };
  auto isThere = [](int team) {
    return std::ranges::count(proxy<RoadProxy>().getMarches(), team, &MarchLineInfo::teamId) == 1;
  };
  tell(sets, 1, role_.getPlayerId());
  for (int team = 2; team < 60; ++team) tell(sets, team, {99});
  EXPECT_TRUE(isThere(1) && isThere(59));
  EXPECT_FALSE(isThere(2)) << "the oldest of the others makes room";
  tell(removes, 59, {99});
  EXPECT_TRUE(isThere(1) && isThere(58));
  EXPECT_FALSE(isThere(59)) << "it was called home";
}

TEST_F(WorldTest, loyaltyRaisesGathering) {
  EXPECT_EQ(WorldProxy::getColorByLoyalty(0), 1);
  EXPECT_EQ(WorldProxy::getPlusValueByLoyalty(0), 1);
  EXPECT_EQ(WorldProxy::getColorByLoyalty(500), 4);
  EXPECT_EQ(WorldProxy::getPlusValueByLoyalty(500), 1.2);
  EXPECT_EQ(WorldProxy::getSubBattleType(3), 1);
  EXPECT_EQ(WorldProxy::getSubBattleType(4), 2);
  EXPECT_EQ(WorldProxy::getSubBattleType(10), 0);
}

}  // namespace
