// What activities tell as won, the player has; what they promise for later, he gets.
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

class PrizesTest : public StandInTest {
 protected:
  PrizesTest() {
    for (int attribute : {Power::POWER_gold, Power::POWER_all_spend_coin, Power::POWER_today_charge})
      player_.add(attribute, 1'000'000);
  }
  Json ask(int command, const std::string& request) { return StandInTest::ask(command, Json::parse(request)); }
};

Prizes listed(const Json& list) {
  Prizes all;
  for (const Json& one : list)
    all.push_back({one["power"], one.contains("typeid") ? one["typeid"] : one["typeId"], one["num"]});
  return all;
}

Prizes drawn(const Json& rows) {
  Prizes all;
  for (int row : rows) all.push_back(Draws::prize(ConfigDataManager::find(ConfigData::CurrentRewardConfig, row)));
  return all;
}

TEST_F(PrizesTest, whatADrawTellsIsInTheBag) {
  const struct {
    int command;
    std::string request;
    Prizes (*told)(const Json& answer);
    int times = 3;
  } draws[] = {
      {230059, R"({"type": 1})", [](const Json& answer) { return drawn(Json::array({answer["rewardId"]})); }},
      {230059, R"({"type": 2})", [](const Json& answer) { return drawn(Json::array({answer["rewardId"]})); }, 2},
      {230022, R"({"times": 10})", [](const Json& answer) { return drawn(answer["rewards"]); }},
      {230057, R"({"type": 10})", [](const Json& answer) { return listed(answer["rewards"]); }, 1},
      {230030, R"({"times": 5})", [](const Json& answer) { return listed(answer["rewardList"]); }},
      {230017, R"({"type": 10})", [](const Json& answer) { return listed(answer["ordnanceInfo"]); }},
      {230032, R"({"type": 2, "times": 10})", [](const Json& answer) { return listed(answer["rewardList"]); }},
      {230003, R"({"type": 10})",
       [](const Json& answer) {
         return LabaProxy::getPrizes({.type = LabaInfo::TEN, .rewardgroupId = answer["labaInfo"]["rewardgroupId"]});
       }},
      {230045, R"({"draftType": 10})",
       [](const Json& answer) {
         const Json& info = answer["info"];
         return Prizes{{Kind::Soldier, info["lastSoldierType"], info["soldierNum"].get<int>() * 10}};
       }},
      {230026, R"({"pos": 4})", [](const Json&) { return SquibProxy::getRewards(1); }, 1},
      // Two guests like each other better with every cup, and leave some of their souls; an adviser is won over.
      {230034, R"({"times": 5})", [](const Json& answer) { return listed(answer["rewardList"]); }, 10},
      {230041, R"({"time": 5})",
       [](const Json& answer) {
         Prizes all;
         for (int adviser : answer["getids"]) all.push_back({Kind::Counsellor, adviser, 1});
         return all;
       },
       40}};
  for (const char* guest : {R"({"pos": 1, "typeId": 17})", R"({"pos": 2, "typeId": 20})"}) ask(230033, guest);
  int64_t souls = 0, wonOver = 0, intimacy = 0;
  for (const auto& draw : draws) {
    for (int time = 0; time < draw.times; ++time) {
      SCOPED_TRACE(fmt::format("{} {}", draw.command, draw.request));
      std::map<std::pair<int, int>, int64_t> won;
      auto held = [&](const auto& prize) { return player_.held(prize.first, prize.second); };
      Player had = player_;
      Json answer = ask(draw.command, draw.request);
      ASSERT_EQ(answer["rs"], 0);
      Prizes told = draw.told(answer);
      EXPECT_FALSE(told.empty());
      for (const RewardItem& prize : told) {
        won[{prize.power, prize.typeid_}] += prize.num;
        souls += draw.command == 230034 && prize.power == Kind::HeroFragment;
      }
      won.erase({Kind::Resource, Power::POWER_gold});  // the draw costs gold
      for (const auto& [prize, num] : won)
        EXPECT_EQ(held(prize), had.held(prize.first, prize.second) + num) << prize.first << " " << prize.second;
      if (draw.command != 230041) continue;
      EXPECT_EQ(told.size(), 5u);  // as many as the screen has cards
      int64_t now = answer["courteousActivityInfo"][0]["intimacy"];
      const bool hasRisen = now > intimacy;
      intimacy = now;
      if (hasRisen) continue;
      ++wonOver;
      EXPECT_EQ(told.back().typeid_, 521);
    }
  }
  EXPECT_EQ(souls, 2);
  EXPECT_EQ(wonOver, 1);
}

// A place in a limited activity is paid by mail when that is over.
TEST_F(PrizesTest, aPlaceInARankingComesByMail) {
  const struct {
    int activity, ranking;
    std::vector<std::pair<int, std::string>> tries;
  } contests[] = {{801, 1, {{230017, R"({"type": 10})"}}},
                  {851, 7, {{230022, R"({"times": 10})"}}},
                  {819, 8, {{230047, R"({"type": 1})"}, {230048, "{}"}}},
                  {840, 13, {{230034, R"({"times": 5})"}}},
                  {814, 15, {{230032, R"({"type": 2, "times": 50})"}}},
                  {841, 16, {{230041, R"({"time": 5})"}}}};
  for (const char* guest : {R"({"pos": 1, "typeId": 17})", R"({"pos": 2, "typeId": 20})"}) ask(230033, guest);
  for (const auto& [activity, ranking, tries] : contests) {
    SCOPED_TRACE(activity);
    std::string which = fmt::format(R"({{"activityid": {}}})", activity);
    auto place = [&] { return ask(230019, which)["myRankInfo"]["rank"].get<int>(); };
    for (int time = 0; time < 300 && (place() == 0 || prizesOf(ranking, place()).empty()); ++time)
      for (const auto& [command, request] : tries) ASSERT_EQ(ask(command, request)["rs"], 0);
    Prizes due = prizesOf(ranking, place());
    ASSERT_FALSE(due.empty());
    world_.activities->plan(activity, 0, 5);
    size_t mails = player_.part(MAILS).size();
    passTime(6);
    ASSERT_EQ(player_.part(MAILS).size(), mails + 1);
    const Json letter = StandInTest::ask(160001, {{"id", player_.part(MAILS).back()["id"]}})["info"];
    Prizes paid = listed(letter["reward"]);
    ASSERT_EQ(paid.size(), due.size());
    for (size_t i = 0; i < due.size(); ++i) {
      EXPECT_EQ(paid[i].typeid_, due[i].typeid_);
      EXPECT_EQ(paid[i].num, due[i].num);
    }
    passTime(60);  // the activity is withdrawn, and the next one begins anew
    EXPECT_EQ(place(), 0);
  }
}

// What was reached and not taken comes by mail when an activity is withdrawn, and once.
TEST_F(PrizesTest, whatNobodyTookComesByMail) {
  for (int day = 0; day < 2; ++day) world_.beginDay();
  player_.did(Player::HAUL, Power::POWER_food, 1);  // a gift to his legion's riches
  ask(230050, "{}");                                // a turn of the wheel of rebates
  for (int order = 0; order < 3; ++order) ask(240000, R"({"cdkey": "pay648"})");
  ask(230037, "{}");  // makes up for the days that were missed
  while (ask(570000, "{}")["info"]["diceInfo"].dump().find('6') == std::string::npos) ask(570001, "{}");
  auto mailed = [&](int activity) {
    size_t before = player_.part(MAILS).size();
    world_.activities->plan(activity, 0, 1);
    ask(280015, "{}");  // he is online
    passTime(62);
    Prizes left;
    for (size_t i = before; i < player_.part(MAILS).size(); ++i) {
      const Json letter = StandInTest::ask(160001, {{"id", player_.part(MAILS)[i]["id"]}})["info"];
      for (const RewardItem& prize : listed(letter.value("reward", Json::array()))) left.push_back(prize);
    }
    return left.size();
  };
  const struct {
    int activity;
    size_t prizes;  // kinds: what is the same is added up
  } cases[] = {{802, 2}, {806, 6}, {808, 5}, {816, 2}, {821, 1}, {830, 1}, {853, 11}};
  for (auto [activity, prizes] : cases) {
    SCOPED_TRACE(activity);
    EXPECT_EQ(mailed(activity), prizes);
    EXPECT_EQ(mailed(activity), 0u);
  }
  EXPECT_EQ(mailed(822), 5u);  // the legion has reached the first target of five resources
}

TEST_F(PrizesTest, theFundPaysWhoRises) {
  auto waiting = [&] {
    int num = 0;
    Json login = ask(LOGIN_SNAPSHOT, "{}");
    for (const Json& activity : login["activitys"]) {
      if (activity["activityId"] == 102)
        for (const Json& row : activity["effectInfos"]) num += row["iscanget"] == 1;
    }
    return num;
  };
  int64_t level = player_.attr(Power::POWER_level);
  player_.add(Power::POWER_level, 20 - level);
  EXPECT_EQ(waiting(), 0);
  const std::string invest = R"({"activityId": 102, "effectId": -1, "sort": -1})";
  player_.add(Power::POWER_vipLevel, 1 - player_.attr(Power::POWER_vipLevel));
  EXPECT_NE(ask(230001, invest)["rs"], 0);
  player_.add(Power::POWER_vipLevel, 1);
  EXPECT_EQ(ask(230001, invest)["rs"], 0);
  EXPECT_EQ(waiting(), 2);
  player_.add(Power::POWER_level, 10);
  world_.handle(8888, Json::object());
  EXPECT_EQ(waiting(), 4);
}

}  // namespace
