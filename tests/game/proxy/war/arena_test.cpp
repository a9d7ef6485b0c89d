// The arena and popular support against the stand-in server.
#include "game/modules/war.h"
#include "game/proxy/city/city_test.h"
#include "game/proxy/war/arena_proxy.h"
#include "game/proxy/war/popular_support_proxy.h"
#include "server/message_json.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using Reports = ArenaProxy::Reports;

using enum ArenaProxy::Command;

class ArenaTest : public CityTest {
 protected:
  void SetUp() override { logIn(); }

  // The first team that the player saves lets him into the arena.
  void enterArena() {
    constexpr int infantry = 101, cavalry = 201;
    proxy<TeamProxy>().saveTeam(SavedTeam::ARENA, {{1, infantry, 60}, {2, cavalry, 60}}, 5000);
    passTime(0.3);
  }
  void beginWithoutReports() {
    server_.push(GET_REPORTS, R"({"rs": 0})");
    passTime(0.1);
  }
  static Json unreadReport(int64_t id, int64_t time) {
    return {{"id", id}, {"time", time}, {"isRead", ArenaReportInfo::UNREAD}};
  }
  void receiveReports(const std::vector<std::pair<int, int>>& idsAndTimes) {
    Json reports = Json::array();
    for (auto [id, time] : idsAndTimes) reports.push_back(unreadReport(id, time));
    server_.push(REPORTS_CAME, Json{{"allInfos", reports}}.dump());
    passTime(0.1);
  }
  std::vector<int64_t> idsOf(Reports list) const {
    std::vector<int64_t> ids;
    for (const ArenaReportInfo& report : *arena_.getReports(list)) ids.push_back(report.id);
    return ids;
  }

  ArenaProxy& arena_ = proxy<ArenaProxy>();
};

TEST_F(ArenaTest, theFirstTeamOpensTheArena) {
  EXPECT_FALSE(arena_.onGetIsSquire());
  EXPECT_FALSE(arena_.havaTimesOrReward());
  EXPECT_EQ(arena_.getReports(Reports::ALL), nullptr);

  enterArena();
  EXPECT_TRUE(arena_.onGetIsSquire());
  EXPECT_TRUE(arena_.havaTimesOrReward());
  ASSERT_NE(arena_.getAllInfos(), nullptr);
  EXPECT_EQ(arena_.getAllInfos()->fightInfos.size(), 6u);
  EXPECT_FALSE(arena_.getReports(Reports::ALL)->empty());
  EXPECT_THAT(idsOf(Reports::OWN), IsEmpty()) << "the player had no team that could be fought";

  arena_.forgetAll();
  EXPECT_FALSE(arena_.onGetIsSquire()) << "the next account has a team of its own, or none";
}

TEST_F(ArenaTest, aChallengeIsFoughtAndCosts) {
  enterArena();
  const int rank = arena_.getAllInfos()->fightInfos.back().rank;
  const int challengesBefore = arena_.getAllInfos()->challengetimes;

  arena_.challenge(rank);
  passTime(0.3);
  ASSERT_TRUE(ui_->isModuleShow(Modules::BattleModule.name));
  closeBattle();

  arena_.askInfo();  // as the arena's screen does when the fight is over
  passTime(0.2);
  EXPECT_EQ(arena_.getAllInfos()->challengetimes, challengesBefore - 1);
  EXPECT_GT(arena_.getRemainTime(ArenaProxy::PAUSE), 0);
  EXPECT_GT(attribute(Power::POWER_arenaGrade), 0);
  EXPECT_EQ(arena_.getReports(Reports::OWN)->front().type, ArenaReportInfo::HAS_ATTACKED);

  arena_.endPause();
  passTime(0.2);
  EXPECT_EQ(arena_.getRemainTime(ArenaProxy::PAUSE), 0);
}

// Somebody else may hold the rank by now.
TEST_F(ArenaTest, afterARefusedChallengeTheRivalsAreAskedForAnew) {
  enterArena();
  server_.forgetSent();
  server_.answer(CHALLENGE, R"({"rs": -8})");
  arena_.challenge(3);
  passTime(0.2);
  EXPECT_TRUE(server_.wasSent(GET_INFO, "{}"));
  EXPECT_FALSE(ui_->isModuleShow(Modules::BattleModule.name));
}

TEST_F(ArenaTest, theNewestTwentyReportsOfAllStay) {
  beginWithoutReports();
  receiveReports({{5, 1}, {1, 5}});
  receiveReports({{30, 30}, {10, 10}, {20, 20}});
  EXPECT_THAT(idsOf(Reports::ALL), ElementsAre(30, 20, 10, 1, 5));

  receiveReports({{30, 30}});
  EXPECT_EQ(idsOf(Reports::ALL).size(), 5u) << "this report is known already";

  std::vector<std::pair<int, int>> many;
  for (int i = 100; i < 125; ++i) many.emplace_back(i, i);
  receiveReports(many);
  EXPECT_EQ(idsOf(Reports::ALL).size(), 20u);
  EXPECT_EQ(idsOf(Reports::ALL).back(), 105);
}

TEST_F(ArenaTest, aReportIsFetchedOnceAndIsReadThen) {
  enterArena();
  auto isNewestRead = [this] { return arena_.getReports(Reports::ALL)->front().isRead == ArenaReportInfo::READ; };
  EXPECT_FALSE(isNewestRead());

  EventCounter opened(AppEvent::PROXY_ARENA_READMAIL);
  const int64_t newest = idsOf(Reports::ALL).front();
  arena_.askReport(Reports::ALL, newest);
  passTime(0.2);
  ASSERT_EQ(opened.last.id, newest);

  server_.forgetSent();
  arena_.askReport(Reports::ALL, newest);
  EXPECT_EQ(opened.times, 2);
  passTime(0.1);
  EXPECT_THAT(takeSentCommands(), IsEmpty());
  EXPECT_TRUE(isNewestRead());
}

// What the server refused to delete stays, also when the next deletion succeeds.
TEST_F(ArenaTest, onlyWhatWasGrantedIsDeleted) {
  beginWithoutReports();
  for (int id : {1, 2, 3}) server_.push(OWN_REPORT_CAME, Json{{"perInfos", unreadReport(id, id)}}.dump());
  passTime(0.1);

  server_.answer(DELETE_REPORTS, R"({"rs": -1})");
  arena_.deleteReports({1, 2, 3});
  passTime(0.2);
  EXPECT_THAT(idsOf(Reports::OWN), ElementsAre(3, 2, 1));

  server_.answer(DELETE_REPORTS, R"({"rs": 0})");
  arena_.deleteReports({2});
  passTime(0.2);
  EXPECT_THAT(idsOf(Reports::OWN), ElementsAre(3, 1));
}

TEST_F(ArenaTest, popularSupportHasOffersAndNewOnesForAPrice) {
  auto& support = proxy<PopularSupportProxy>();
  ASSERT_EQ(support.getInfos().size(), 3u);
  role_.setRoleAttrValue(Power::POWER_militaryRank, 3);
  const int freeBefore = support.getRefreshTimes().free;
  const int second = support.getInfos()[1].id;
  const int third = support.getInfos()[2].id;

  constexpr int nextOffer = 900;
  server_.answer(PopularSupportProxy::TAKE,
                 Json{{"rs", 0}, {"id", second}, {"supportReward", {{"id", nextOffer}, {"quality", 2}}}}.dump());
  EventCounter taken(AppEvent::PROXY_SUPPORT_TAKEN);
  support.take(second);
  passTime(0.2);
  EXPECT_EQ(taken.last, 1);
  EXPECT_EQ(support.getInfos()[1].id, nextOffer);
  EXPECT_EQ(support.getInfos()[2].id, third);

  support.refresh();
  passTime(0.2);
  EXPECT_EQ(support.getRefreshTimes().free, freeBefore - 1);

  const struct {
    int freeLeft;  // below 0: how many were paid for
    int gold;
  } prices[] = {{1, 0}, {0, 2}, {-1, 4}, {-9, 20}, {-12, 20}};
  for (auto [freeLeft, gold] : prices)
    EXPECT_EQ((PopularSupportProxy::RefreshTimes{freeLeft, 2, {}}.cost()), gold) << freeLeft;

  role_.setRoleAttrValue(Power::POWER_militaryRank, 99);
  EXPECT_EQ(support.getRefreshTimes().price, 2) << "new offers aren't free, even for a rank that the tables lack";

  role_.setRoleAttrValue(Power::POWER_supportLimit, 10);
  for (auto [pointsBefore, pointsOnNextDay] : {std::pair{12, 12}, {4, 10}}) {
    role_.setRoleAttrValue(Power::POWER_support, pointsBefore);
    support.resetCountSyncData();
    EXPECT_EQ(attribute(Power::POWER_support), pointsOnNextDay);
  }
}

}  // namespace
