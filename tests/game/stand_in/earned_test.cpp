// What the player has paid for or earned and not taken always comes by mail, and nothing comes from nothing.
#include "game/stand_in/stand_in_test.h"
#include "server/activities.h"
#include "server/fight.h"
#include "server/modules/social/mail.h"

namespace {

using Kind = GamePowerConfig;
using Power = PlayerPowerDefine;

class EarnedTest : public StandInTest {
 protected:
  explicit EarnedTest(const std::string& account = "veteran") : StandInTest(account) {
    player_.add(Power::POWER_gold, 100'000);
  }
  // How much of a thing letters have brought since the last call.
  int64_t mailed(const RewardItem& thing) {
    int64_t sum = 0;
    const Json mails = player_.part(MAILS);
    for (size_t i = std::exchange(known_, mails.size()); i < mails.size(); ++i) {
      const Json letter = ask(160001, {{"id", mails[i]["id"]}})["info"];
      for (const Json& gift : letter.value("reward", Json::array()))
        if (gift["power"] == thing.power && gift["typeid"] == thing.typeid_) sum += gift["num"].get<int64_t>();
    }
    return sum;
  }

 private:
  size_t known_ = player_.part(MAILS).size();
};
class LonelyTest : public EarnedTest {  // he leads a legion of his own, and nobody has joined him yet
 protected:
  LonelyTest() : EarnedTest("player") { ask(220103, {{"name", "独行"}, {"way", 1}, {"joinway", 2}}); }
};
class SettlerTest : public EarnedTest {
 protected:
  SettlerTest() : EarnedTest("settler") {}
};

TEST_F(EarnedTest, whatIsPaidForStaysOverMidnight) {
  constexpr int expedition = 1, free = 5;
  const int runs = ask(60004, {{"type", 2}, {"dungeoId", expedition}})["advanceTimes"];
  ASSERT_EQ(ask(200003)["rs"], 0);
  world_.beginDay();
  EXPECT_EQ(ask(60106)["info"][0]["times"], runs);
  EXPECT_EQ(ask(200000)["areaInfo"]["challengetimes"], free + 1);
}

TEST_F(EarnedTest, whatCanBeMadeOfPiecesComesWithTheEnd) {
  constexpr int soldiers = 809, seal = 842, cavalry = 207, elite = 406;
  for (int i = 0; i < 2; ++i) ASSERT_EQ(ask(230024, {{"times", 10}})["rs"], 0);
  for (int post = 1; post <= 9; ++post) ASSERT_EQ(ask(230043, {{"pos", post}})["rs"], 0);
  for (int activity : {soldiers, seal}) world_.activities->plan(activity, 0, 1);
  passTime(62);
  EXPECT_GT(mailed({Kind::Soldier, cavalry}), 0);
  for (int activity : {soldiers, seal}) world_.activities->plan(activity, 0, 1);
  passTime(62);
  EXPECT_EQ(mailed({Kind::Soldier, elite}), 0) << "the next one begins with no pieces";
}

TEST_F(EarnedTest, aDayThatWasPaidBeforeTheActivityBeganCounts) {
  constexpr int daily = 816;
  ask(240000, {{"cdkey", "pay30"}});
  world_.activities->plan(daily, 5, 600'000);
  passTime(6);
  world_.beginDay();
  EXPECT_NE(ask(230037)["rs"], 0) << "there is no day to make up for";
}

TEST_F(EarnedTest, boxesOfTheTrialAreNotLost) {
  constexpr int priced = 6, untilItFalls = 1200;
  const RewardItem first = fixedRewards({353}).at(0);
  ask(270000);
  world_.beginDay();
  EXPECT_GT(mailed(first), 0);
  EXPECT_NE(ask(270003, {{"id", priced}})["rs"], 0) << "its stronghold stands again";
  passTime(untilItFalls);
  for (int box = 0; box < 2; ++box) EXPECT_EQ(ask(270003, {{"id", priced}})["rs"], 0);
  EXPECT_NE(ask(270003, {{"id", priced}})["rs"], 0);
}

TEST_F(EarnedTest, aFightThatIsWatchedOverMidnightTakesNothingOfTheNewDay) {
  constexpr int stronghold = 8, fights = 5;
  ASSERT_EQ(ask(270002, {{"id", stronghold}, {"infos", fullTeam(105, 100)}})["rs"], 0);
  world_.beginDay();
  ask(50001, {{"id", world_.shared.of<KeptFights>().rbegin()->first}});
  EXPECT_EQ(ask(270000)["curCount"], fights);
}

TEST_F(LonelyTest, getsWhatWaitsInALegionThatIsNoMore) {
  player_.did(Player::HAUL, Power::POWER_tael, 1'000'000);
  ask(280015);
  const int64_t waits = ask(220600)["panelInfo"]["cangettael"];
  EXPECT_GT(waits, 0);
  ASSERT_EQ(ask(220503)["rs"], 0);
  EXPECT_EQ(mailed({Kind::Resource, Power::POWER_tael}), waits);
}

TEST_F(LonelyTest, isNotPaidForRichesThatNobodyHasGathered) {
  passTime(100);
  EXPECT_NE(ask(230053, {{"id", 1}})["rs"], 0);
  EXPECT_EQ(ask(230056)["legionRichInfo"]["missionInfos"][0]["gather"], 0);
  player_.did(Player::HAUL, Power::POWER_tael, 100'000'000);
  EXPECT_EQ(ask(230053, {{"id", 1}})["rs"], 0);
  EXPECT_NE(ask(230053, {{"id", 1}})["rs"], 0);
}

TEST_F(SettlerTest, gainsNothingByPullingDownAndBuildingAgain) {
  const Json field{{"buildingType", 3}, {"index", 8}, {"useType", 1}};
  auto build = [&] {
    ASSERT_EQ(ask(280001, {{"type", 2}, {"buildingShortInfos", Json::array({field})}})["buildingShortInfos"][0]["rs"],
              0);
    ASSERT_EQ(ask(280004, field)["rs"], 0);
  };
  auto gained = [&] {
    return std::tuple(player_.attr(Power::POWER_exp), player_.attr(Power::POWER_level),
                      player_.attr(Power::POWER_boomUpLimit));
  };
  build();
  const auto once = gained();
  for (int time = 0; time < 3; ++time) {
    ASSERT_EQ(ask(280005, field)["rs"], 0);
    build();
  }
  EXPECT_EQ(gained(), once);
  build();
  EXPECT_NE(gained(), once) << "the next level is new";
}

TEST_F(EarnedTest, aVoteOnALordCityIsPaidOnceADay) {
  constexpr int round = 840;
  constexpr int ends = 480 + 420;
  const Json vote{{"cityId", 1}, {"legionId", 8589934593}};
  auto isPaid = [&] { return ask(360015, vote)["rs"] == 0 && ask(360018, vote)["rs"] == 0; };
  EXPECT_TRUE(isPaid());
  passTime(ends);
  passTime(round);
  EXPECT_FALSE(isPaid());
  world_.beginDay();
  passTime(round);
  EXPECT_TRUE(isPaid());
}

}  // namespace
