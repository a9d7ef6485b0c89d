// The ordnance forging, and the ranking of an activity.
#include "game/proxy/army/army_test.h"
#include "game/proxy/events/activity_rank_proxy.h"
#include "game/proxy/events/parts_god_proxy.h"
#include "game/proxy/player/red_point_proxy.h"

namespace {

// Activities of the same kind: one is over, one runs, and in the last one today's free forging was used.
constexpr int kEnded = 7, kRunning = 8, kUsedToday = 9;

class ForgingTest : public ArmyTest {
 protected:
  void logInWithActivities() {
    logInWith({}, R"("limitActivitys": [
        {"activityId": 7, "uitype": 105, "effectId": 1, "endTime": 0},
        {"activityId": 8, "uitype": 105, "effectId": 1, "endTime": 9999999999},
        {"activityId": 9, "uitype": 105, "effectId": 2, "endTime": 9999999999, "ordnanceTime": 1}])");
  }
  int freeForgings(int activity) const { return forging_.getPartsGodFreeTime(activity); }

  ForgingProxy& forging_ = proxy<ForgingProxy>();
};

TEST_F(ForgingTest, oneForgingIsFreeEachDayWhileTheActivityRuns) {
  logInWithActivities();
  EXPECT_EQ(freeForgings(kEnded), 0);
  EXPECT_EQ(freeForgings(kRunning), 1);
  EXPECT_EQ(freeForgings(kUsedToday), 0);
  EXPECT_EQ(proxy<RedPointProxy>().getRedPointById(kRunning), 1);

  EXPECT_TRUE(forging_.forge(kRunning, ForgingProxy::FREE));
  EXPECT_FALSE(forging_.forge(kRunning, ForgingProxy::ONE)) << "the first request has no answer yet";
  receive(ForgingProxy::FORGE, R"({"rs": -1})");
  EXPECT_EQ(freeForgings(kRunning), 1);
  EXPECT_FALSE(forging_.getScore(kRunning));

  EXPECT_TRUE(forging_.forge(kRunning, ForgingProxy::TEN));
  receive(ForgingProxy::FORGE, R"({"rs": 0, "type": 10, "jifen": 120})");
  EXPECT_EQ(freeForgings(kRunning), 1);
  EXPECT_EQ(forging_.getScore(kRunning), 120);

  EXPECT_TRUE(forging_.forge(kRunning, ForgingProxy::FREE));
  receive(ForgingProxy::FORGE, R"({"rs": 0, "type": 0, "jifen": 128})");
  EXPECT_EQ(freeForgings(kRunning), 0);
  EXPECT_EQ(proxy<RedPointProxy>().getRedPointById(kRunning), 0);

  forging_.resetCountSyncData();
  EXPECT_EQ(freeForgings(kRunning) + freeForgings(kUsedToday), 2);
}

TEST_F(ForgingTest, rankingsBelongToTheActivityThatWasAskedFor) {
  constexpr int first = kRunning, second = kUsedToday, neverAsked = kEnded;
  logInWithActivities();
  auto& rankings = proxy<ActivityRankProxy>();

  rankings.askRanking(first);
  rankings.askRanking(second);
  receive(ActivityRankProxy::GET_RANKING,
          R"({"activityRankInfos": [{"rank": 1, "name": "曹操", "rankValue": 900}], "myRankInfo": {"rank": 4}})");
  receive(ActivityRankProxy::GET_RANKING, R"({"myRankInfo": {"rankValue": 30}})");

  EXPECT_EQ(rankings.getOwnPlace(first).rank, 4);
  EXPECT_TRUE(rankings.getRankInfoById(second)->activityRankInfos.empty());
  EXPECT_EQ(rankings.getOwnPlace(second).rankValue, 30);
  EXPECT_FALSE(rankings.getRankInfoById(neverAsked));
}

}  // namespace
