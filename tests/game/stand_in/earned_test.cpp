// What the player has paid for or earned and not taken always comes by mail, and nothing comes from nothing.
#include "game/proxy/city/building_proxy.h"
#include "game/proxy/war/dungeon_proxy.h"
#include "game/stand_in/stand_in_test.h"
#include "server/activities.h"
#include "server/modules/social/mail.h"

namespace {

using Kind = GamePowerConfig;
using Power = PlayerPowerDefine;

// Limited activities.
constexpr int kCelestials = 809, kSeal = 842, kDailyRecharge = 816;

class EarnedTest : public StandInTest {
 protected:
  explicit EarnedTest(const std::string& account = "veteran") : StandInTest(account) {
    player_.add(Power::POWER_gold, 100'000);
  }

  // How much of a thing came by mail since the last call.
  int64_t takeMailed(const RewardItem& thing) {
    int64_t sum = 0;
    const Json mails = player_.part(MAILS);
    for (; mailsRead_ < mails.size(); ++mailsRead_) {
      const Json letter = ask(MailProxy::READ_MAIL, {{"id", mails[mailsRead_]["id"]}})["info"];
      for (const Json& gift : letter.value("reward", Json::array()))
        if (gift["power"] == thing.power && gift["typeid"] == thing.typeid_) sum += gift["num"].get<int64_t>();
    }
    return sum;
  }

 private:
  size_t mailsRead_ = player_.part(MAILS).size();
};

TEST_F(EarnedTest, whatIsPaidForStaysOverMidnight) {
  constexpr int adventure = 1;  // a row of AdventureConfig
  const int runs =
      ask(DungeonProxy::BUY_TIMES, {{"type", ChallengeTimes::BUY}, {"dungeoId", adventure}})["advanceTimes"];
  ASSERT_EQ(ask(ArenaProxy::BUY_CHALLENGE)["rs"], 0);

  world_.beginDay();

  constexpr int freeChallenges = 5;
  EXPECT_EQ(ask(DungeonProxy::GET_NEW_TIMES)["info"][0]["times"], runs);
  EXPECT_EQ(ask(ArenaProxy::GET_INFO)["areaInfo"]["challengetimes"], freeChallenges + 1);
}

TEST_F(EarnedTest, piecesBecomeSoldiersWhenTheirActivityEnds) {
  // Both activities run for one more second. A minute after it they are withdrawn, and pay what they owe.
  auto endBoth = [this] {
    for (int activity : {kCelestials, kSeal}) world_.activities->plan(activity, 0, 1);
    passTime(62);
  };
  constexpr int cavalryGrade7 = 207, archersGrade6 = 406;  // what the pieces of each activity make
  for (int i = 0; i < 2; ++i) ASSERT_EQ(ask(GeneralAndSoldierProxy::RECRUIT, {{"times", 10}})["rs"], 0);
  for (int piece = 1; piece <= 9; ++piece) ASSERT_EQ(ask(BroadSealProxy::BUY_PIECES, {{"pos", piece}})["rs"], 0);

  endBoth();
  EXPECT_GT(takeMailed({Kind::Soldier, cavalryGrade7}), 0);

  endBoth();
  EXPECT_EQ(takeMailed({Kind::Soldier, archersGrade6}), 0) << "the next one begins with no pieces";
}

TEST_F(EarnedTest, aDayThatWasPaidBeforeTheActivityBeganCounts) {
  payYuan(30);
  world_.activities->plan(kDailyRecharge, 5, 600'000);
  passTime(6);
  world_.beginDay();
  EXPECT_NE(ask(DayRechargeProxy::CATCH_UP)["rs"], 0) << "there is no day to make up for";
}

TEST_F(EarnedTest, boxesOfTheTrialAreNotLost) {
  ask(DungeonXProxy::GET_CAMPAIGN);
  world_.beginDay();
  constexpr int bronzeChest = 2049;  // comes out of a box that costs nothing
  EXPECT_GT(takeMailed({Kind::Item, bronzeChest}), 0);

  // A box that has a price waits until its stronghold has fallen again. By then there is a second one.
  constexpr int stronghold = 6, untilItFalls = 1200;
  const Json box{{"id", stronghold}};
  EXPECT_NE(ask(DungeonXProxy::OPEN_BOX, box)["rs"], 0) << "its stronghold stands again";
  passTime(untilItFalls);
  for (int i = 0; i < 2; ++i) EXPECT_EQ(ask(DungeonXProxy::OPEN_BOX, box)["rs"], 0);
  EXPECT_NE(ask(DungeonXProxy::OPEN_BOX, box)["rs"], 0);
}

TEST_F(EarnedTest, aFightThatIsWatchedOverMidnightTakesNothingOfTheNewDay) {
  constexpr int stronghold = 8, fightsADay = 5;
  constexpr int infantryGrade5 = 105;
  ASSERT_EQ(ask(BattleProxy::FIGHT_STRONGHOLD, {{"id", stronghold}, {"infos", fullTeam(infantryGrade5, 100)}})["rs"],
            0);

  world_.beginDay();
  endLastFight();

  EXPECT_EQ(ask(DungeonXProxy::GET_CAMPAIGN)["curCount"], fightsADay);
}

TEST_F(EarnedTest, aVoteOnALordCityIsPaidOnceADay) {
  constexpr int untilTheWarIsOver = 480 + 420, untilNextWar = 840;
  const Json vote{{"cityId", 1}, {"legionId", 8589934593}};
  auto voteAndTakeReward = [&] {
    ask(LordCityAffairsProxy::VOTE, vote);
    return ask(LordCityAffairsProxy::TAKE_VOTE_REWARD, vote)["rs"] == 0;
  };
  EXPECT_TRUE(voteAndTakeReward());

  passTime(untilTheWarIsOver);
  passTime(untilNextWar);
  EXPECT_FALSE(voteAndTakeReward());

  world_.beginDay();
  passTime(untilNextWar);
  EXPECT_TRUE(voteAndTakeReward());
}

// A player who leads a legion of his own, which nobody else has joined yet.
class LonelyTest : public EarnedTest {
 protected:
  LonelyTest() : EarnedTest("player") { foundLegion("独行"); }
};

TEST_F(LonelyTest, whatWaitsInALegionComesByMailWhenItIsDissolved) {
  player_.did(Player::HAUL, Power::POWER_tael, 1'000'000);
  ask(BuildingProxy::ASK_FOR_RESOURCES);
  const int64_t waiting = ask(LegionProxy::GET_HUB)["panelInfo"]["cangettael"];
  EXPECT_GT(waiting, 0);

  ASSERT_EQ(ask(LegionProxy::DISSOLVE)["rs"], 0);
  EXPECT_EQ(takeMailed({Kind::Resource, Power::POWER_tael}), waiting);
}

TEST_F(LonelyTest, onlyRichesThatSomebodyHasGatheredArePaid) {
  const Json silver{{"id", 1}};  // a row of LegionRichMissionConfig
  passTime(100);
  EXPECT_NE(ask(LegionRichProxy::CLAIM, silver)["rs"], 0);
  EXPECT_EQ(ask(LegionRichProxy::GET_OVERVIEW)["legionRichInfo"]["missionInfos"][0]["gather"], 0);

  player_.did(Player::HAUL, Power::POWER_tael, 100'000'000);
  EXPECT_EQ(ask(LegionRichProxy::CLAIM, silver)["rs"], 0);
  EXPECT_NE(ask(LegionRichProxy::CLAIM, silver)["rs"], 0);
}

class SettlerTest : public EarnedTest {
 protected:
  SettlerTest() : EarnedTest("settler") {}
};

TEST_F(SettlerTest, pullingDownAndBuildingAgainBringsNothing) {
  constexpr int ironMine = 3, forGold = 2;
  const Json field{{"buildingType", ironMine}, {"index", 8}, {"useType", SpeedUp::GOLD}};
  auto build = [&] {
    const Json begun = ask(BuildingProxy::UPGRADE, {{"type", forGold}, {"buildingShortInfos", Json::array({field})}});
    ASSERT_EQ(begun["buildingShortInfos"][0]["rs"], 0);
    ASSERT_EQ(ask(BuildingProxy::SPEED_UP_UPGRADE, field)["rs"], 0);
  };
  auto gained = [&] {
    return std::tuple(player_.attr(Power::POWER_exp), player_.attr(Power::POWER_level),
                      player_.attr(Power::POWER_boomUpLimit));
  };

  build();
  const auto gainedOnce = gained();
  for (int time = 0; time < 3; ++time) {
    ASSERT_EQ(ask(BuildingProxy::DEMOLISH, field)["rs"], 0);
    build();
  }
  EXPECT_EQ(gained(), gainedOnce);

  build();
  EXPECT_NE(gained(), gainedOnce) << "the next level is new";
}

}  // namespace
