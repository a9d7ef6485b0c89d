// The arena and popular support against the stand-in server.
#include "game/modules/war.h"
#include "game/proxy/city/city_test.h"
#include "game/proxy/war/arena_proxy.h"
#include "game/proxy/war/battle_proxy.h"
#include "game/proxy/war/popular_support_proxy.h"
#include "server/message_json.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using Reports = ArenaProxy::Reports;

class ArenaTest : public CityTest {
 protected:
  void SetUp() override { logIn(); }
  // Into the arena, with a first team.
  void enter() {
    proxy<TeamProxy>().saveTeam(SavedTeam::ARENA, {{1, 101, 60}, {2, 201, 60}}, 5000);
    passTime(0.3);
  }
  void tellOfNoReports() {
    server_.push(200100, R"({"rs": 0})");
    passTime(0.1);
  }
  std::vector<int64_t> ids(Reports of) const {
    std::vector<int64_t> all;
    for (const ArenaReportInfo& report : *arena_.getReports(of)) all.push_back(report.id);
    return all;
  }
  static Json line(int64_t id, int64_t time) { return {{"id", id}, {"time", time}, {"isRead", 2}}; }
  void pushAll(const std::vector<std::pair<int, int>>& idsAndTimes) {
    Json all = Json::array();
    for (auto [id, time] : idsAndTimes) all.push_back(line(id, time));
    server_.push(200105, Json{{"allInfos", all}}.dump());
    passTime(0.1);
  }

  ArenaProxy& arena_ = proxy<ArenaProxy>();
};

TEST_F(ArenaTest, theFirstTeamOpensIt) {
  EXPECT_FALSE(arena_.onGetIsSquire());
  EXPECT_FALSE(arena_.havaTimesOrReward());
  EXPECT_EQ(arena_.getReports(Reports::ALL), nullptr);
  enter();
  EXPECT_TRUE(arena_.onGetIsSquire());
  EXPECT_TRUE(arena_.havaTimesOrReward());
  ASSERT_NE(arena_.getAllInfos(), nullptr);
  EXPECT_EQ(arena_.getAllInfos()->fightInfos.size(), 6u);
  EXPECT_FALSE(arena_.getReports(Reports::ALL)->empty());
  EXPECT_THAT(ids(Reports::OWN), IsEmpty()) << "the player had no team that could be fought";
  arena_.forgetAll();  // as for the next account, which has a team of its own, or none
  EXPECT_FALSE(arena_.onGetIsSquire());
}

TEST_F(ArenaTest, aChallengeIsFoughtAndCosts) {
  enter();
  int rank = arena_.getAllInfos()->fightInfos.back().rank;
  int times = arena_.getAllInfos()->challengetimes;
  arena_.challenge(rank);
  passTime(0.3);
  ASSERT_TRUE(ui_->isModuleShow(Modules::BattleModule.name));
  auto shown = proxy<BattleProxy>().getCurBattle();
  ui_->closeModule({Modules::BattleModule});
  proxy<BattleProxy>().onBattleClosed(*shown);
  passTime(0.1);
  arena_.askInfo();  // as the arena's screen does when the fight is over
  passTime(0.2);
  EXPECT_EQ(arena_.getAllInfos()->challengetimes, times - 1);
  EXPECT_GT(arena_.getRemainTime(ArenaProxy::PAUSE), 0);
  EXPECT_GT(attribute(Power::POWER_arenaGrade), 0);
  EXPECT_EQ(arena_.getReports(Reports::OWN)->front().type, ArenaReportInfo::HAS_ATTACKED);
  arena_.endPause();
  passTime(0.2);
  EXPECT_EQ(arena_.getRemainTime(ArenaProxy::PAUSE), 0);
}

TEST_F(ArenaTest, somebodyElseHoldsTheRankNow) {
  enter();
  server_.forgetSent();
  server_.answer(200001, R"({"rs": -8})");
  arena_.challenge(3);
  passTime(0.2);
  EXPECT_TRUE(server_.wasSent(200000, "{}"));
  EXPECT_FALSE(ui_->isModuleShow(Modules::BattleModule.name));
}

TEST_F(ArenaTest, reportsOfAllStayTheNewestTwenty) {
  tellOfNoReports();
  pushAll({{1, 1}, {5, 5}});
  pushAll({{30, 30}, {10, 10}, {20, 20}});
  EXPECT_THAT(ids(Reports::ALL), ElementsAre(30, 20, 10, 5, 1));
  pushAll({{30, 30}});  // this report is known already
  EXPECT_EQ(ids(Reports::ALL).size(), 5u);
  std::vector<std::pair<int, int>> many;
  for (int i = 100; i < 125; ++i) many.emplace_back(i, i);
  pushAll(many);
  EXPECT_EQ(ids(Reports::ALL).size(), 20u);
  EXPECT_EQ(ids(Reports::ALL).back(), 105);
}

TEST_F(ArenaTest, aReportIsFetchedOnceAndIsReadThen) {
  enter();
  auto isRead = [this] { return arena_.getReports(Reports::ALL)->front().isRead == ArenaReportInfo::READ; };
  EXPECT_FALSE(isRead());
  EventCounter read(AppEvent::PROXY_ARENA_READMAIL);
  int64_t id = ids(Reports::ALL).front();
  arena_.askReport(Reports::ALL, id);
  passTime(0.2);
  ASSERT_EQ(read.last.id, id);
  server_.forgetSent();
  arena_.askReport(Reports::ALL, id);
  EXPECT_EQ(read.times, 2);
  passTime(0.1);
  EXPECT_THAT(takeSentCommands(), IsEmpty());
  EXPECT_TRUE(isRead());
}

// What the server refused to delete stays, also when the next deletion succeeds.
TEST_F(ArenaTest, onlyWhatWasGrantedIsDeleted) {
  tellOfNoReports();
  for (int id : {1, 2, 3}) server_.push(200104, Json{{"perInfos", line(id, id)}}.dump());
  passTime(0.1);
  server_.answer(200102, R"({"rs": -1})");
  arena_.deleteReports({1, 2, 3});
  passTime(0.2);
  EXPECT_THAT(ids(Reports::OWN), ElementsAre(3, 2, 1));
  server_.answer(200102, R"({"rs": 0})");
  arena_.deleteReports({2});
  passTime(0.2);
  EXPECT_THAT(ids(Reports::OWN), ElementsAre(3, 1));
}

TEST_F(ArenaTest, popularSupport) {
  auto& support = proxy<PopularSupportProxy>();
  ASSERT_EQ(support.getInfos().size(), 3u);
  role_.setRoleAttrValue(Power::POWER_militaryRank, 3);
  int free = support.getRefreshTimes().free;
  int second = support.getInfos()[1].id;
  int third = support.getInfos()[2].id;
  server_.answer(20601, Json{{"rs", 0}, {"id", second}, {"supportReward", {{"id", 900}, {"quality", 2}}}}.dump());
  EventCounter taken(AppEvent::PROXY_SUPPORT_TAKEN);
  support.take(second);
  passTime(0.2);
  EXPECT_EQ(taken.last, 1);
  EXPECT_EQ(support.getInfos()[1].id, 900);
  EXPECT_EQ(support.getInfos()[2].id, third);
  support.refresh();
  passTime(0.2);
  EXPECT_EQ(support.getRefreshTimes().free, free - 1);

  struct {
    int free, cost;
  } prices[] = {{1, 0}, {0, 2}, {-1, 4}, {-9, 20}, {-12, 20}};
  for (auto [left, cost] : prices) EXPECT_EQ((PopularSupportProxy::RefreshTimes{left, 2, {}}.cost()), cost) << left;

  role_.setRoleAttrValue(Power::POWER_militaryRank, 99);  // above all that the tables have: new offers aren't free
  EXPECT_EQ(support.getRefreshTimes().price, 2);

  role_.setRoleAttrValue(Power::POWER_supportLimit, 10);
  for (auto [before, after] : {std::pair{12, 12}, {4, 10}}) {
    role_.setRoleAttrValue(Power::POWER_support, before);
    support.resetCountSyncData();
    EXPECT_EQ(attribute(Power::POWER_support), after);
  }
}

}  // namespace
