// To the stand-in server the player and his legion are like all others in its world: ranked, led, and gone when they
// leave.
#include "framework/config_data_manager.h"
#include "game/proxy/army/march_proxy.h"
#include "game/proxy/war/city_war_proxy.h"
#include "game/stand_in/stand_in_test.h"
#include "server/modules/war/towns.h"

namespace {

using Power = PlayerPowerDefine;

constexpr int kInfantryGrade7 = 107;

class PeopleTest : public StandInTest {
 protected:
  PeopleTest() : StandInTest("player") {
    player_.add({GamePowerConfig::Soldier, kInfantryGrade7, 100'000});
    player_.add(Power::POWER_gold, 100'000);
    player_.add(Power::POWER_crusadeEnergy, 20);
  }

  // The record whose field has this value; null: there is none.
  static Json recordWith(const char* field, const Json& value, const Json& list) {
    const Json* found = list.lookUp(field, value);
    return found ? *found : Json();
  }
  Json townRankOf(const std::string& legion) {
    return recordWith("legionName", legion, ask(CityWarProxy::GET_RANKS)["townRankInfoList"]);
  }
  bool isRankedAsLeader() {
    constexpr int popularity = 13;  // a ranking of the legions' leaders
    return recordWith("typeId", popularity, ask(RankProxy::ASK_RANKS)["rankListInfo"])["myRank"]["rank"] > 0;
  }

  Towns& towns_ = world_.shared.of<Towns>();
};

TEST_F(PeopleTest, whoFoundsALegionIsRankedWithItUntilHeDissolvesIt) {
  constexpr int guiyang = 2;  // a town
  foundLegion("同心会");
  const std::string own = player_.legionName();
  EXPECT_TRUE(townRankOf(own).is_null()) << "it holds no land yet";

  towns_.holders[guiyang] = own;
  EXPECT_EQ(townRankOf(own)["townKingInfo"]["name"], player_.info["name"]);
  EXPECT_TRUE(isRankedAsLeader());

  leaveLegion();
  EXPECT_TRUE(townRankOf(own).is_null());
  EXPECT_FALSE(isRankedAsLeader());
  EXPECT_TRUE(
      recordWith("state", int(TownSide::OWN), ask(CityWarProxy::GET_TOWN_SIDES)["townStateInfoList"]).is_null());
  EXPECT_EQ(towns_.holderOf(guiyang), "");

  constexpr int tradeToken = 4402;
  player_.add({GamePowerConfig::Item, tradeToken, 1});
  EXPECT_LT(ask(CityWarProxy::TRADE, {{"townId", guiyang}, {"exchangeId", 1}})["rs"], 0)
      << "a town that nobody holds doesn't trade";
}

TEST_F(PeopleTest, aMemberIsNotTakenForTheLeader) {
  const Json before = townRankOf(navy);
  joinNavy();
  EXPECT_EQ(townRankOf(navy)["townKingInfo"], before["townKingInfo"]);
  EXPECT_FALSE(isRankedAsLeader());
}

// The player signs up and leaves his legion: once at the same moment, once shortly before the battle.
TEST_F(PeopleTest, whoLeavesHisLegionBeforeItsWarDoesNotFight) {
  // In seconds. The war comes again and again.
  constexpr int untilSignUp = 121, untilBattle = 140, battleLasts = 300, untilNextWar = 840;
  const Json team{{"type", 0}, {"fightInfos", fullTeam(kInfantryGrade7, 1000)}, {"fightTeamCapacity", "900000"}};
  for (int untilHeLeaves : {0, 125}) {
    passTime(untilSignUp);
    joinNavy();
    ASSERT_EQ(ask(LegionWarProxy::SIGN_UP_OR_OFF, team)["rs"], 0);

    passTime(untilHeLeaves);
    leaveLegion();
    EXPECT_EQ(ask(LegionWarProxy::GET_STATUS)["legionMelee"]["isEnroll"], 0);

    passTime(untilBattle - untilHeLeaves + 1);
    ASSERT_EQ(ask(LegionWarProxy::ENTER_FIELD)["rs"], 0);
    passTime(battleLasts);
    EXPECT_TRUE(ask(LegionWarProxy::ENTER_FIELD)["personalReportInfos"].empty());
    EXPECT_TRUE(
        recordWith("name", player_.info["name"], ask(LegionWarProxy::GET_MEMBER_RANKS)["memberInfos"]).is_null());

    passTime(untilNextWar - untilSignUp - untilBattle - 1 - battleLasts);
  }
}

TEST_F(PeopleTest, aLeaderDeclaresWarsThatHisMembersCanFight) {
  joinNavy();
  const std::string own = player_.legionName();
  auto findWar = [&] { return std::ranges::find(towns_.wars, own, [](const auto& war) { return war.second.by; }); };
  constexpr int tenDays = 864'000;
  passTime(tenDays);
  EXPECT_EQ(findWar(), towns_.wars.end()) << "nobody declares one while the player is away";

  for (int i = 0; i < 2; ++i) {
    ask(LOGIN_SNAPSHOT);
    passTime(150);
  }
  const auto war = findWar();
  ASSERT_NE(war, towns_.wars.end());
  const int id = war->first;
  Row town = ConfigDataManager::find(ConfigData::TownWarConfig, id);
  const Json place{{"x", town.num("dataX")}, {"y", town.num("dataY")}};
  EXPECT_EQ(ask(CityWarProxy::GET_TOWN, place)["townLegionList"][0]["legionName"], own);

  auto sendArmy = [&] {
    constexpr int untilItHasFought = 1200;
    Json march{{"team", fullTeam(kInfantryGrade7, 2000)}};
    march.update(place);
    EXPECT_EQ(ask(MarchProxy::ATTACK_OR_GATHER, march)["rs"], 0);
    passTime(untilItHasFought);
  };
  player_.info["worldTileX"] = town.num("dataX") + 3;
  player_.info["worldTileY"] = town.num("dataY");
  sendArmy();
  EXPECT_EQ(towns_.holderOf(id), own);
  EXPECT_EQ(player_.done(Player::TAKE_TOWN), 1);

  sendArmy();  // for its defence
  auto lastTeam = [this] { return March(ask(LOGIN_SNAPSHOT)["list"].back()["type"]); };
  EXPECT_EQ(lastTeam(), March::LEGION_FIGHT);
  leaveLegion();
  EXPECT_EQ(lastTeam(), March::RETURN) << "what stands for his legion comes home when he leaves it";
  EXPECT_EQ(towns_.holderOf(id), own);
}

}  // namespace
