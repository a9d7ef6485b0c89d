// The war of the legions against the stand-in server.
#include "game/modules/war.h"
#include "game/proxy/city/city_test.h"
#include "game/proxy/war/battle_activity_proxy.h"
#include "game/proxy/war/legion_war_proxy.h"
#include "game/receive.h"

namespace {

using enum LegionWarProxy::Command;

class LegionWarTest : public CityTest {
 protected:
  LegionWarTest() { server_.play("veteran"); }  // a player who has a legion

  bool isScreenShown() const { return ui_->isModuleShow(Modules::WarlordsModule.name); }

  enum ReportType { FIGHT = 1, DECISION = 3 };
  static Json report(ReportType type, const std::string& attackingLegion, const std::string& winningLegion = "",
                     Id attacker = {}) {
    const Json team{{"legionName", attackingLegion}, {"playerId", std::to_string(attacker.value)}};
    return {{"type", type},
            {"fightInfo", {{"attackTeam", team}, {"battleId", 5}}},
            {"winnerLegionInfo", {{"legionName", winningLegion}}}};
  }
  static void receiveReport(LegionWarActor whose, const Json& report) {
    receive(REPORT_CAME, Json{{"type", whose}, {"reportInfos", report}});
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
  EXPECT_TRUE(isScreenShown());
  EXPECT_EQ(war_.onGetWorloardsStatus().state, LegionMeleeInfo::SIGN_UP);

  const int signedUpBefore = war_.onGetWorloardsStatus().legionEnrollNum;
  war_.signUp(team_, {.count = 1800, .total = 3000, .fight = 90000});
  passTime(0.2);
  EXPECT_EQ(war_.onGetFightInfos(), team_);
  EXPECT_EQ(war_.onGetWorloardsStatus().legionEnrollNum, signedUpBefore + 1);
  EXPECT_EQ(war_.getEnrollCoolTime(), 0);
  war_.cancelSignUp();
  EXPECT_FALSE(war_.signUp(team_, {})) << "the request before it has no answer yet";
  passTime(0.2);
  EXPECT_GT(war_.getEnrollCoolTime(), 0);

  // Only a tap opens the list of members.
  EventCounter membersTold(AppEvent::PROXY_GETMYLEGIONLISTS);
  war_.openMembers();
  passTime(0.2);
  EXPECT_TRUE(membersTold.last);
  war_.askMembers();
  war_.askLegions();
  passTime(0.2);
  EXPECT_GT(war_.getMyLegionInfosList().memberInfos.size(), 3u);
  EXPECT_FALSE(membersTold.last);
  EXPECT_GE(war_.getLegionInfosList()->at(0).capacity, war_.getLegionInfosList()->at(1).capacity);

  // The player has closed the screen: the end of the time to sign up doesn't bring it back.
  ui_->closeModule({Modules::WarlordsModule});
  passTime(double(war_.getNextStateTime()) + 25);
  EXPECT_FALSE(isScreenShown());
  EXPECT_EQ(proxy<BattleActivityProxy>().onGetWarlordsWorldState(), LegionMeleeInfo::BATTLE);

  passTime(60);
  war_.enterField();
  passTime(0.2);
  EXPECT_TRUE(ui_->isModuleShow(Modules::WarlordsFieldModule.name));
  EXPECT_GT(war_.getRoundTime(), 0);
  const auto reports = war_.onGetFightReports(LegionWarProxy::Reports::ALL);
  ASSERT_FALSE(reports.empty());

  EventCounter ranksTold(AppEvent::PROXY_WINSRANKLEGIONS);
  war_.askLegionRanks();
  passTime(0.2);
  EXPECT_EQ(ranksTold.times, 1);
  EXPECT_FALSE(war_.getLegionRanks()->memberInfos.empty());
}

TEST_F(LegionWarTest, aTapThatWasRefusedOpensNothingLater) {
  logIn();
  server_.answer(GET_STATUS, R"({"rs": -1})");
  war_.openScreen();
  passTime(0.2);

  server_.forgetSent();
  receive(GET_STATUS, R"({"rs": 0, "legionMelee": {"state": 1, "nextStateTime": 2}})");
  EXPECT_FALSE(isScreenShown());
  passTime(5);
  EXPECT_FALSE(server_.wasSent(GET_STATUS, "{}")) << "no screen shows the war";
}

TEST_F(LegionWarTest, reportsComeInFrontAndTheOldestGoes) {
  using Reports = LegionWarProxy::Reports;
  logIn();
  Json reports = Json::array();
  for (int i = 0; i < 19; ++i) reports.push_back(report(FIGHT, "魏"));
  reports.push_back(report(DECISION, "魏"));
  receive(ENTER_FIELD, Json{{"rs", 0}, {"allReportInfos", reports}});
  EXPECT_EQ(war_.onGetFightReports(Reports::ALL).size(), 22u) << "the last one takes three lines";

  receiveReport(LegionWarActor::OTHERS, report(DECISION, "蜀", "蜀"));
  const auto lines = war_.onGetFightReports(Reports::ALL);
  EXPECT_EQ(lines.size(), 22u);
  ASSERT_TRUE(std::holds_alternative<LegionWarWinnerInfo>(lines[0].fightInfo));
  EXPECT_EQ(std::get<LegionWarWinnerInfo>(lines[0].fightInfo).legionName, "蜀");
  EXPECT_TRUE(war_.onGetFightReports(Reports::OWN_LEGION).empty());

  // Somebody else's victory is no news of the own legion.
  receiveReport(LegionWarActor::OWN_LEGION, report(DECISION, role_.getLegionName(), "吴"));
  EXPECT_EQ(war_.onGetFightReports(Reports::OWN_LEGION).size(), 2u);
  receiveReport(LegionWarActor::SELF, report(DECISION, role_.getLegionName(), "吴"));
  EXPECT_EQ(war_.onGetFightReports(Reports::OWN).size(), 3u);
}

TEST_F(LegionWarTest, aReportTellsWhoseFightItWas) {
  logIn();
  const std::string ownLegion = role_.getLegionName();
  const Id self = role_.getPlayerId();
  const Json reports{report(FIGHT, "魏", "", self), report(FIGHT, ownLegion), report(FIGHT, ownLegion, "", self)};
  receive(ENTER_FIELD, Json{{"rs", 0}, {"allReportInfos", reports}});

  const auto lines = war_.onGetFightReports(LegionWarProxy::Reports::ALL);
  ASSERT_EQ(lines.size(), 3u);
  EXPECT_EQ(lines[0].actorType, LegionWarActor::OTHERS);
  EXPECT_EQ(lines[1].actorType, LegionWarActor::OWN_LEGION);
  EXPECT_EQ(lines[2].actorType, LegionWarActor::SELF);
}

}  // namespace
