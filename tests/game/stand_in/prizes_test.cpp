// The player has what activities say that he has won, and gets what they promise for later.
#include <fmt/format.h>

#include "framework/config_data_manager.h"
#include "game/proxy/events/pull_bar_proxy.h"
#include "game/proxy/events/spring_squib_proxy.h"
#include "game/stand_in/stand_in_test.h"
#include "server/activities.h"
#include "server/modules/social/mail.h"
#include "server/ranking.h"

namespace {

using Kind = GamePowerConfig;
using Power = PlayerPowerDefine;
using Prizes = std::vector<RewardItem>;

// Limited activities.
constexpr int kForging = 801, kChargeShare = 802, kVipRebate = 806, kEmperorsAward = 808, kMartialTeaching = 814;
constexpr int kDailyRecharge = 816, kBuriedCity = 819, kRechargeRebate = 821, kLegionRiches = 822, kDiceManor = 830;
constexpr int kWine = 840, kCourtesy = 841, kDailyWheel = 851, kFirecrackers = 853;

class PrizesTest : public StandInTest {
 protected:
  PrizesTest() {
    for (int attribute : {Power::POWER_gold, Power::POWER_all_spend_coin, Power::POWER_today_charge})
      player_.add(attribute, 1'000'000);
  }
  void seatGuestsForWine() {
    constexpr int zhaoYun = 17, zhangFei = 20;
    ask(CookingProxy::SEAT_HERO, {{"pos", 1}, {"typeId", zhaoYun}});
    ask(CookingProxy::SEAT_HERO, {{"pos", 2}, {"typeId", zhangFei}});
  }
  Json readLetter(size_t index) {
    return ask(MailProxy::READ_MAIL, {{"id", player_.part(MAILS)[index]["id"]}})["info"];
  }
};

Prizes prizesIn(const Json& list) {
  Prizes prizes;
  for (const Json& prize : list)
    prizes.push_back({prize["power"], prize.contains("typeid") ? prize["typeid"] : prize["typeId"], prize["num"]});
  return prizes;
}

Prizes prizesOfRows(const Json& rows) {
  Prizes prizes;
  for (int row : rows) prizes.push_back(Draws::prize(ConfigDataManager::find(ConfigData::CurrentRewardConfig, row)));
  return prizes;
}

TEST_F(PrizesTest, whatADrawTellsIsInTheBag) {
  const struct {
    int command;
    Json request;
    Prizes (*prizesToldBy)(const Json& answer);
    int times = 3;
  } draws[] = {
      {ChangeLuckProxy::DRAW,
       {{"type", 1}},
       [](const Json& answer) { return prizesOfRows(Json::array({answer["rewardId"]})); }},
      {ChangeLuckProxy::DRAW,
       {{"type", 2}},
       [](const Json& answer) { return prizesOfRows(Json::array({answer["rewardId"]})); },
       2},
      {TurnTableProxy::SPIN, {{"times", 10}}, [](const Json& answer) { return prizesOfRows(answer["rewards"]); }},
      {LuckTurntableProxy::SPIN, {{"type", 10}}, [](const Json& answer) { return prizesIn(answer["rewards"]); }, 1},
      {SmashEggProxy::SMASH, {{"times", 5}}, [](const Json& answer) { return prizesIn(answer["rewardList"]); }},
      {ForgingProxy::FORGE, {{"type", 10}}, [](const Json& answer) { return prizesIn(answer["ordnanceInfo"]); }},
      {MartialTeachProxy::LEARN,
       {{"type", 2}, {"times", 10}},
       [](const Json& answer) { return prizesIn(answer["rewardList"]); }},
      {LabaProxy::DRAW,
       {{"type", 10}},
       [](const Json& answer) {
         return LabaProxy::getPrizes({.type = LabaInfo::TEN, .rewardgroupId = answer["labaInfo"]["rewardgroupId"]});
       }},
      {LionTurntableProxy::SPIN,
       {{"draftType", 10}},
       [](const Json& answer) {
         const Json& info = answer["info"];
         return Prizes{{Kind::Soldier, info["lastSoldierType"], info["soldierNum"].get<int>() * 10}};
       }},
      {SquibProxy::KINDLE, {{"pos", 4}}, [](const Json&) { return SquibProxy::getRewards(1); }, 1},
      // Often enough for both guests to leave some of their souls, and for an adviser to be won over.
      {CookingProxy::TOAST, {{"times", 5}}, [](const Json& answer) { return prizesIn(answer["rewardList"]); }, 10},
      {ConsortProxy::COURT,
       {{"time", 5}},
       [](const Json& answer) {
         Prizes advisers;
         for (int adviser : answer["getids"]) advisers.push_back({Kind::Counsellor, adviser, 1});
         return advisers;
       },
       40}};
  seatGuestsForWine();

  int64_t souls = 0, advisersWonOver = 0, intimacy = 0;
  for (const auto& draw : draws) {
    for (int time = 0; time < draw.times; ++time) {
      SCOPED_TRACE(fmt::format("{} {}", draw.command, draw.request.dump()));
      const Player before = player_;
      const Json answer = ask(draw.command, draw.request);
      ASSERT_EQ(answer["rs"], 0);
      const Prizes told = draw.prizesToldBy(answer);
      EXPECT_FALSE(told.empty());

      std::map<std::pair<int, int>, int64_t> won;  // by kind and id
      for (const RewardItem& prize : told) won[{prize.power, prize.typeid_}] += prize.num;
      won.erase({Kind::Resource, Power::POWER_gold});  // the draw costs gold
      for (const auto& [thing, num] : won) {
        const auto [kind, id] = thing;
        EXPECT_EQ(player_.held(kind, id), before.held(kind, id) + num) << kind << " " << id;
      }

      if (draw.command == CookingProxy::TOAST)
        souls += std::ranges::count(told, int(Kind::HeroFragment), &RewardItem::power);
      if (draw.command != ConsortProxy::COURT) continue;

      EXPECT_EQ(told.size(), 5u) << "as many as the screen has cards";
      const int64_t intimacyBefore = intimacy;
      intimacy = answer["courteousActivityInfo"][0]["intimacy"];
      const bool isWonOver = intimacy <= intimacyBefore;  // then it counts anew
      if (!isWonOver) continue;
      constexpr int jiaXu = 521;
      ++advisersWonOver;
      EXPECT_EQ(told.back().typeid_, jiaXu);
    }
  }
  EXPECT_EQ(souls, 2);
  EXPECT_EQ(advisersWonOver, 1);
}

TEST_F(PrizesTest, aPlaceInAnActivitysRankingIsPaidByMailWhenItIsOver) {
  const struct {
    int activity, ranking;  // ranking: a row of CurrentRankingConfig
    std::vector<std::pair<int, Json>> tries;
  } contests[] = {
      {kForging, 1, {{ForgingProxy::FORGE, {{"type", 10}}}}},
      {kDailyWheel, 7, {{TurnTableProxy::SPIN, {{"times", 10}}}}},
      {kBuriedCity, 8, {{JingJueCityProxy::OPEN_DOORS, {{"type", 1}}}, {JingJueCityProxy::RESET, Json::object()}}},
      {kWine, 13, {{CookingProxy::TOAST, {{"times", 5}}}}},
      {kMartialTeaching, 15, {{MartialTeachProxy::LEARN, {{"type", 2}, {"times", 50}}}}},
      {kCourtesy, 16, {{ConsortProxy::COURT, {{"time", 5}}}}}};
  seatGuestsForWine();

  for (const auto& [activity, ranking, tries] : contests) {
    SCOPED_TRACE(activity);
    auto ownPlace = [&] {  // 0: none
      return ask(ActivityRankProxy::GET_RANKING, {{"activityid", activity}})["myRankInfo"]["rank"].get<int>();
    };
    auto isPaid = [&] {
      const int place = ownPlace();
      return place != 0 && !prizesOf(ranking, place).empty();
    };
    for (int time = 0; time < 300 && !isPaid(); ++time)
      for (const auto& [command, request] : tries) ASSERT_EQ(ask(command, request)["rs"], 0);
    const Prizes due = prizesOf(ranking, ownPlace());
    ASSERT_FALSE(due.empty());

    const size_t lettersBefore = player_.part(MAILS).size();
    world_.activities->plan(activity, 0, 5);
    passTime(6);
    ASSERT_EQ(player_.part(MAILS).size(), lettersBefore + 1);
    const Prizes paid = prizesIn(readLetter(lettersBefore)["reward"]);
    ASSERT_EQ(paid.size(), due.size());
    for (size_t i = 0; i < due.size(); ++i) {
      EXPECT_EQ(paid[i].typeid_, due[i].typeid_);
      EXPECT_EQ(paid[i].num, due[i].num);
    }

    passTime(60);  // the activity is withdrawn, and the next one begins anew
    EXPECT_EQ(ownPlace(), 0);
  }
}

TEST_F(PrizesTest, whatNobodyTookComesByMailOnceWhenAnActivityIsWithdrawn) {
  for (int day = 0; day < 2; ++day) world_.beginDay();
  player_.did(Player::HAUL, Power::POWER_food, 1);  // a gift to his legion's riches
  ask(RechargeRebateProxy::TURN_WHEEL);
  for (int order = 0; order < 3; ++order) payYuan(648);
  ask(DayRechargeProxy::CATCH_UP);
  auto roll = [this] { return ask(RichManorProxy::ROLL)["info"]["diceInfo"].dump(); };
  std::string dice = roll();
  while (dice.find('6') == std::string::npos) {
    ask(RichManorProxy::TAKE_PRIZE);
    dice = roll();
  }

  // Ends the activity, and counts the kinds of prizes that letters bring: what is the same is added up.
  auto endAndCountMailed = [&](int activity) {
    const size_t lettersBefore = player_.part(MAILS).size();
    world_.activities->plan(activity, 0, 1);
    ask(BuildingProxy::ASK_FOR_RESOURCES);  // the client's sign of life
    passTime(62);

    size_t prizes = 0;
    for (size_t i = lettersBefore; i < player_.part(MAILS).size(); ++i)
      prizes += prizesIn(readLetter(i).value("reward", Json::array())).size();
    return prizes;
  };
  const struct {
    int activity;
    size_t prizes;
  } cases[] = {{kChargeShare, 2},    {kVipRebate, 6}, {kEmperorsAward, 5}, {kDailyRecharge, 2},
               {kRechargeRebate, 1}, {kDiceManor, 1}, {kFirecrackers, 11}};
  for (auto [activity, prizes] : cases) {
    SCOPED_TRACE(activity);
    EXPECT_EQ(endAndCountMailed(activity), prizes);
    EXPECT_EQ(endAndCountMailed(activity), 0u);
  }
  EXPECT_EQ(endAndCountMailed(kLegionRiches), 5u) << "the legion has reached the first target of five resources";
}

TEST_F(PrizesTest, theFundPaysAnInvestorWhoRises) {
  constexpr int fund = 102, investment = -1;  // investment: in place of a row's number
  auto countWaiting = [&] {
    int64_t rewards = 0;
    const Json snapshot = ask(LOGIN_SNAPSHOT);
    for (const Json& activity : snapshot["activitys"]) {
      if (activity["activityId"] != fund) continue;
      for (const Json& reward : activity["effectInfos"]) rewards += reward["iscanget"] == 1;
    }
    return rewards;
  };
  auto invest = [this] {
    return ask(ActivityProxy::CLAIM, {{"activityId", fund}, {"effectId", investment}, {"sort", investment}})["rs"];
  };
  setAttribute(Power::POWER_level, 20);
  letConsequencesFollow();
  EXPECT_EQ(countWaiting(), 0);

  setAttribute(Power::POWER_vipLevel, 1);
  EXPECT_NE(invest(), 0) << "the player's VIP level is too low";
  player_.add(Power::POWER_vipLevel, 1);
  EXPECT_EQ(invest(), 0);
  EXPECT_EQ(countWaiting(), 2);

  player_.add(Power::POWER_level, 10);
  letConsequencesFollow();
  EXPECT_EQ(countWaiting(), 4);
}

}  // namespace
