// The ordnance forging, and the ranking of an activity.
#include "game/proxy/army/army_test.h"
#include "game/proxy/events/activity_rank_proxy.h"
#include "game/proxy/events/parts_god_proxy.h"
#include "game/proxy/player/red_point_proxy.h"

namespace {

class ForgingTest : public ArmyTest {
 protected:
  void begin() {
    logInWith({}, R"("limitActivitys": [
        {"activityId": 7, "uitype": 105, "effectId": 1, "endTime": 0},
        {"activityId": 8, "uitype": 105, "effectId": 1, "endTime": 9999999999},
        {"activityId": 9, "uitype": 105, "effectId": 2, "endTime": 9999999999, "ordnanceTime": 1}])");
  }
  int free(int activity) const { return forging_.getPartsGodFreeTime(activity); }
  ForgingProxy& forging_ = proxy<ForgingProxy>();
};

TEST_F(ForgingTest, oneIsFreeEachDayWhileItRuns) {
  begin();
  EXPECT_EQ(free(7), 0);  // this activity is over
  EXPECT_EQ(free(8), 1);
  EXPECT_EQ(free(9), 0);  // today's free one is used
  EXPECT_EQ(proxy<RedPointProxy>().getRedPointById(8), 1);

  EXPECT_TRUE(forging_.forge(8, ForgingProxy::FREE));
  EXPECT_FALSE(forging_.forge(8, ForgingProxy::ONE));  // the first request has no answer yet
  receive(230017, R"({"rs": -1})");
  EXPECT_EQ(free(8), 1);
  EXPECT_FALSE(forging_.getScore(8));
  EXPECT_TRUE(forging_.forge(8, ForgingProxy::TEN));
  receive(230017, R"({"rs": 0, "type": 10, "jifen": 120})");
  EXPECT_EQ(free(8), 1);
  EXPECT_EQ(forging_.getScore(8), 120);
  EXPECT_TRUE(forging_.forge(8, ForgingProxy::FREE));
  receive(230017, R"({"rs": 0, "type": 0, "jifen": 128})");
  EXPECT_EQ(free(8), 0);
  EXPECT_EQ(proxy<RedPointProxy>().getRedPointById(8), 0);
  forging_.resetCountSyncData();
  EXPECT_EQ(free(8) + free(9), 2);
}

TEST_F(ForgingTest, rankingsBelongToTheActivityThatWasAskedFor) {
  begin();
  auto& rankings = proxy<ActivityRankProxy>();
  rankings.askRanking(8);
  rankings.askRanking(9);
  receive(230019,
          R"({"activityRankInfos": [{"rank": 1, "name": "曹操", "rankValue": 900}], "myRankInfo": {"rank": 4}})");
  receive(230019, R"({"myRankInfo": {"rankValue": 30}})");
  EXPECT_EQ(rankings.getOwnPlace(8).rank, 4);
  EXPECT_TRUE(rankings.getRankInfoById(9)->activityRankInfos.empty());
  EXPECT_EQ(rankings.getOwnPlace(9).rankValue, 30);
  EXPECT_FALSE(rankings.getRankInfoById(7));
}

}  // namespace
