// To the stand-in server the player and his legion are like all others in its world: ranked, led, and gone when they
// leave.
#include "framework/config_data_manager.h"
#include "game/proxy/army/march_proxy.h"
#include "game/proxy/war/city_war_proxy.h"
#include "game/stand_in/stand_in_test.h"
#include "server/modules/war/towns.h"

namespace {

class PeopleTest : public StandInTest {
 protected:
  PeopleTest() : StandInTest("player") {
    player_.add({GamePowerConfig::Soldier, 107, 100'000});
    player_.add(PlayerPowerDefine::POWER_gold, 100'000);
    player_.add(PlayerPowerDefine::POWER_crusadeEnergy, 20);
  }
  std::string found() {
    EXPECT_EQ(ask(220103, {{"name", "同心会"}, {"way", 1}, {"joinway", 2}})["rs"], 0);
    return player_.info["legionName"];
  }
  std::string join() {
    const Json legions = ask(220104, {{"name", "江东水师"}})["infos"];
    EXPECT_EQ(ask(220102, {{"id", legions[0]["id"]}, {"type", 1}})["type"], 3);
    return player_.info["legionName"];
  }
  void leave() { EXPECT_EQ(ask(220201, {{"id", player_.info["playerId"]}, {"type", 3}})["rs"], 0); }
  Json rowOf(const Json& list, const char* field, const Json& value) {
    auto row = std::ranges::find(list, value, [field](const Json& one) { return one[field]; });
    return row == list.end() ? Json() : *row;
  }
  Json townRank(const std::string& legion) { return rowOf(ask(470005)["townRankInfoList"], "legionName", legion); }
  bool isRankedAsLeader() {
    constexpr int leaders = 13;
    return rowOf(ask(210000)["rankListInfo"], "typeId", leaders)["myRank"]["rank"] > 0;
  }
  Towns& towns_ = world_.shared.of<Towns>();
};

TEST_F(PeopleTest, whoFoundsALegionIsRankedWithItUntilHeDissolvesIt) {
  constexpr int town = 2;
  const std::string own = found();
  EXPECT_TRUE(townRank(own).is_null()) << "it holds no land yet";
  towns_.holders[town] = own;
  EXPECT_EQ(townRank(own)["townKingInfo"]["name"], player_.info["name"]);
  EXPECT_TRUE(isRankedAsLeader());
  leave();
  EXPECT_TRUE(townRank(own).is_null());
  EXPECT_FALSE(isRankedAsLeader());
  const Json states = ask(470201)["townStateInfoList"];
  EXPECT_TRUE(rowOf(states, "state", int(TownSide::OWN)).is_null());
  EXPECT_EQ(towns_.holderOf(town), "");
  constexpr int token = 4402;
  player_.add({GamePowerConfig::Item, token, 1});
  EXPECT_LT(ask(470009, {{"townId", town}, {"exchangeId", 1}})["rs"], 0) << "a town that nobody holds doesn't trade";
}

TEST_F(PeopleTest, aMemberIsNotTakenForTheLeader) {
  const Json before = townRank("江东水师");
  EXPECT_EQ(townRank(join())["townKingInfo"], before["townKingInfo"]);
  EXPECT_FALSE(isRankedAsLeader());
}

// Whoever has signed up and leaves his legion then, at whichever moment before the battle, is not in it.
TEST_F(PeopleTest, whoLeavesHisLegionBeforeItsWarDoesNotFight) {
  constexpr int signUpOpens = 121, battleBegins = 140, wholeWar = 300, again = 840;
  for (int leavesAfter : {0, 125}) {
    passTime(signUpOpens);
    join();
    ASSERT_EQ(ask(330003, {{"type", 0}, {"fightInfos", fullTeam(107, 1000)}, {"fightTeamCapacity", "900000"}})["rs"],
              0);
    passTime(leavesAfter);
    leave();
    EXPECT_EQ(ask(330000)["legionMelee"]["isEnroll"], 0);
    passTime(battleBegins - leavesAfter + 1);
    ASSERT_EQ(ask(330005)["rs"], 0);
    passTime(wholeWar);
    EXPECT_TRUE(ask(330005)["personalReportInfos"].empty());
    EXPECT_TRUE(rowOf(ask(330007)["memberInfos"], "name", player_.info["name"]).is_null());
    passTime(again - signUpOpens - battleBegins - 1 - wholeWar);
  }
}

TEST_F(PeopleTest, aMembersLeaderDeclaresWarsThatHeCanFight) {
  constexpr int tenDays = 864'000, untilTaken = 1200, soon = 300;
  const std::string own = join();
  auto findWar = [&] { return std::ranges::find(towns_.wars, own, [](const auto& one) { return one.second.by; }); };
  passTime(tenDays);
  EXPECT_EQ(findWar(), towns_.wars.end()) << "nobody declares one while he is away";
  ask(LOGIN_SNAPSHOT);
  passTime(soon / 2);
  ask(LOGIN_SNAPSHOT);
  passTime(soon / 2);
  auto war = findWar();
  ASSERT_NE(war, towns_.wars.end());
  const int id = war->first;
  Row town = ConfigDataManager::find(ConfigData::TownWarConfig, id);
  const Json there{{"x", town.num("dataX")}, {"y", town.num("dataY")}};
  EXPECT_EQ(ask(470000, there)["townLegionList"][0]["legionName"], own);
  player_.info["worldTileX"] = town.num("dataX") + 3;
  player_.info["worldTileY"] = town.num("dataY");
  auto send = [&] {
    Json march{{"team", fullTeam(107, 2000)}};
    march.update(there);
    EXPECT_EQ(ask(80001, march)["rs"], 0);
    passTime(untilTaken);
  };
  send();
  EXPECT_EQ(towns_.holderOf(id), own);
  EXPECT_EQ(player_.done(Player::TAKE_TOWN), 1);

  send();  // for its defence
  auto team = [this] { return March(ask(LOGIN_SNAPSHOT)["list"].back()["type"]); };
  EXPECT_EQ(team(), March::LEGION_FIGHT);
  leave();
  EXPECT_EQ(team(), March::RETURN) << "what stands for his legion comes home when he leaves it";
  EXPECT_EQ(towns_.holderOf(id), own);
}

}  // namespace
