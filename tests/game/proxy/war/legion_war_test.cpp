// The war of the legions against the stand-in server.
#include "game/modules/war.h"
#include "game/proxy/city/city_test.h"
#include "game/proxy/war/battle_activity_proxy.h"
#include "game/proxy/war/legion_war_proxy.h"
#include "game/receive.h"

namespace {

class LegionWarTest : public CityTest {
 protected:
  LegionWarTest() { server_.play("veteran"); }  // a player who has a legion
  bool isShown() const { return ui_->isModuleShow(Modules::WarlordsModule.name); }
  static Json report(int type, const std::string& attacker, const std::string& winner = "", Id player = {}) {
    return {{"type", type},
            {"fightInfo",
             {{"attackTeam", {{"legionName", attacker}, {"playerId", std::to_string(player.value)}}}, {"battleId", 5}}},
            {"winnerLegionInfo", {{"legionName", winner}}}};
  }
  static void push(int actor, const Json& info) {
    receive(330006, Json{{"type", actor}, {"reportInfos", info}}.dump());
  }

  LegionWarProxy& war_ = proxy<LegionWarProxy>();
  const TeamSlots team_{{1, 105, 900}, {2, 205, 900}};
};

TEST_F(LegionWarTest, fromTheSignUpToTheRanking) {
  logIn();
  passTime(121);  // until the sign-up opens
  EXPECT_EQ(proxy<BattleActivityProxy>().onGetWarlordsWorldState(), LegionMeleeInfo::SIGN_UP);
  war_.openScreen();
  passTime(0.2);
  EXPECT_TRUE(isShown());
  EXPECT_EQ(war_.onGetWorloardsStatus().state, LegionMeleeInfo::SIGN_UP);
  int legions = war_.onGetWorloardsStatus().legionEnrollNum;

  war_.signUp(team_, {1800, 3000, 90000});
  passTime(0.2);
  EXPECT_EQ(war_.onGetFightInfos(), team_);
  EXPECT_EQ(war_.onGetWorloardsStatus().legionEnrollNum, legions + 1);
  EXPECT_EQ(war_.getEnrollCoolTime(), 0);
  war_.cancelSignUp();
  EXPECT_FALSE(war_.signUp(team_, {})) << "the request before it has no answer yet";
  passTime(0.2);
  EXPECT_GT(war_.getEnrollCoolTime(), 0);

  // Only a tap opens the list of members.
  EventCounter members(AppEvent::PROXY_GETMYLEGIONLISTS);
  war_.openMembers();
  passTime(0.2);
  EXPECT_TRUE(members.last);
  war_.askMembers();
  war_.askLegions();
  passTime(0.2);
  EXPECT_GT(war_.getMyLegionInfosList().memberInfos.size(), 3u);
  EXPECT_FALSE(members.last);
  EXPECT_GE(war_.getLegionInfosList()->at(0).capacity, war_.getLegionInfosList()->at(1).capacity);

  // The player has closed the screen: the end of the time to sign up doesn't bring it back.
  ui_->closeModule({Modules::WarlordsModule});
  passTime(double(war_.getNextStateTime()) + 25);
  EXPECT_FALSE(isShown());
  EXPECT_EQ(proxy<BattleActivityProxy>().onGetWarlordsWorldState(), LegionMeleeInfo::BATTLE);

  passTime(60);
  war_.enterField();
  passTime(0.2);
  EXPECT_TRUE(ui_->isModuleShow(Modules::WarlordsFieldModule.name));
  EXPECT_GT(war_.getRoundTime(), 0);
  auto reports = war_.onGetFightReports(LegionWarProxy::Reports::ALL);
  ASSERT_FALSE(reports.empty());
  EventCounter ranks(AppEvent::PROXY_WINSRANKLEGIONS);
  war_.askLegionRanks();
  passTime(0.2);
  EXPECT_EQ(ranks.times, 1);
  EXPECT_FALSE(war_.getLegionRanks()->memberInfos.empty());
}

TEST_F(LegionWarTest, whatATapWasRefusedOpensNothingLater) {
  logIn();
  server_.answer(330000, R"({"rs": -1})");
  war_.openScreen();
  passTime(0.2);
  server_.forgetSent();
  receive(330000, R"({"rs": 0, "legionMelee": {"state": 1, "nextStateTime": 2}})");
  EXPECT_FALSE(isShown());
  passTime(5);
  EXPECT_FALSE(server_.wasSent(330000, "{}")) << "no screen shows the war";
}

TEST_F(LegionWarTest, reportsComeInFrontAndTheOldestGoes) {
  logIn();
  Json all = Json::array();
  for (int i = 0; i < 20; ++i) all.push_back(report(i == 19 ? 3 : 1, "魏"));
  receive(330005, Json{{"rs", 0}, {"allReportInfos", all}}.dump());
  using Reports = LegionWarProxy::Reports;
  EXPECT_EQ(war_.onGetFightReports(Reports::ALL).size(), 22u) << "the last one takes three lines";
  push(1, report(3, "蜀", "蜀"));
  auto lines = war_.onGetFightReports(Reports::ALL);
  EXPECT_EQ(lines.size(), 22u);
  ASSERT_TRUE(std::holds_alternative<LegionWarWinnerInfo>(lines[0].fightInfo));
  EXPECT_EQ(std::get<LegionWarWinnerInfo>(lines[0].fightInfo).legionName, "蜀");
  EXPECT_TRUE(war_.onGetFightReports(Reports::OWN_LEGION).empty());

  // Somebody else's victory is no news of the own legion.
  push(2, report(3, role_.getLegionName(), "吴"));
  EXPECT_EQ(war_.onGetFightReports(Reports::OWN_LEGION).size(), 2u);
  push(3, report(3, role_.getLegionName(), "吴"));
  EXPECT_EQ(war_.onGetFightReports(Reports::OWN).size(), 3u);
}

TEST_F(LegionWarTest, whoseFightItWas) {
  logIn();
  Json all{report(1, "魏", "", role_.getPlayerId()), report(1, role_.getLegionName()),
           report(1, role_.getLegionName(), "", role_.getPlayerId())};
  receive(330005, Json{{"rs", 0}, {"allReportInfos", all}}.dump());
  auto lines = war_.onGetFightReports(LegionWarProxy::Reports::ALL);
  ASSERT_EQ(lines.size(), 3u);
  EXPECT_EQ(lines[0].actorType, LegionWarActor::OTHERS);
  EXPECT_EQ(lines[1].actorType, LegionWarActor::OWN_LEGION);
  EXPECT_EQ(lines[2].actorType, LegionWarActor::SELF);
}

}  // namespace
