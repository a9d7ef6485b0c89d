// Regular and limited activities: what begins, pays out and ends.
#include "game/proxy/army/army_test.h"
#include "game/proxy/events/activity_proxy.h"
#include "game/proxy/events/charge_card_proxy.h"
#include "game/proxy/events/limited_activity_proxy.h"
#include "game/proxy/player/red_point_proxy.h"

namespace {

class ActivityTest : public ArmyTest {
 protected:
  using Effect = ActivityInfo::Effect;
  const ActivityInfo& info(int id) {
    const ActivityInfo* found = activities_.getDataById(id);
    if (found) return *found;
    static const ActivityInfo none;
    ADD_FAILURE() << "no activity " << id;
    return none;
  }
  int badge(RedPointType type) { return proxy<RedPointProxy>().getRedPointNum(type); }
  std::vector<int> ids() {
    std::vector<int> all;
    for (const ActivityInfo& activity : activities_.getActivityInfo()) all.push_back(activity.activityId);
    return all;
  }
  void give(const std::string& activitys) { logInWith({}, R"("activitys": )" + activitys); }

  ActivityProxy& activities_ = proxy<ActivityProxy>();
};

TEST_F(ActivityTest, aRewardIsTakenOnceAndAnOfferIsCounted) {
  logIn();
  const Effect& ready = info(105).effectInfos[1];
  int before = badge(RedPointType::ACTIVITY);
  int64_t gold = attribute(Power::POWER_gold);
  EXPECT_TRUE(activities_.claim(info(105), ready));
  EXPECT_FALSE(activities_.claim(info(105), ready));  // the first request has no answer yet
  passTime(0.2);
  EXPECT_EQ(info(105).effectInfos[1].iscanget, Effect::TAKEN);
  EXPECT_EQ(attribute(Power::POWER_gold), gold + 50);
  EXPECT_EQ(badge(RedPointType::ACTIVITY), before - 1);

  EXPECT_TRUE(activities_.buy(info(107), info(107).effectInfos[0]));
  passTime(0.2);
  EXPECT_EQ(info(107).effectInfos[0].limit, 1);
  EXPECT_EQ(info(107).effectInfos[0].iscanget, Effect::OFFER);
  EXPECT_EQ(attribute(Power::POWER_gold), gold + 50 - 120);

  EXPECT_TRUE(activities_.claimButton(info(106), 1));  // the reward of his rank
  passTime(0.2);
  EXPECT_EQ(info(106).buttons[1].type, ActivityInfo::Button::TAKEN);
  EXPECT_EQ(info(106).effectInfos[4].iscanget, Effect::AHEAD);
}

// The operator may change an activity while a tap in it waits for its answer.
TEST_F(ActivityTest, aButtonThatIsGoneTakesNothingWithIt) {
  const std::string rows = R"("effectInfos": [{"sort": 1, "iscanget": 1}])";
  give(R"([{"activityId": 7, "buttons": [{"type": 1}, {"type": 1}], )" + rows + "}]");
  EXPECT_TRUE(activities_.claimButton(info(7), 1));
  receive(230000, R"({"rs": 0, "activitys": [{"activityId": 7, "buttons": [{"type": 1}], )" + rows + "}]}");
  ASSERT_EQ(info(7).buttons.size(), 1u);
  receive(230001, R"({"rs": 0})");
  EXPECT_EQ(info(7).buttons[0].type, 1);
}

TEST_F(ActivityTest, activitiesBeginAndEndByThemselves) {
  logIn();
  size_t all = activities_.getActivityInfo().size();
  EXPECT_FALSE(activities_.getDataById(110));
  passTime(125);
  EXPECT_TRUE(activities_.getDataById(110));
  EXPECT_EQ(activities_.getActivityInfo().size(), all + 1);
  EXPECT_TRUE(std::ranges::is_sorted(activities_.getActivityInfo(), {}, &ActivityInfo::sort));
  EXPECT_EQ(info(104).effectInfos[1].iscanget, Effect::REWARD);  // two minutes in the game
  EXPECT_EQ(info(104).effectInfos[2].iscanget, Effect::AHEAD);
  EXPECT_EQ(info(106).effectInfos[4].iscanget, Effect::AHEAD) << "it isn't won by waiting";
  passTime(185);
  EXPECT_FALSE(activities_.getDataById(110));
  EXPECT_EQ(info(39).effectInfos[0].iscanget, Effect::REWARD);  // five minutes of today
  EXPECT_EQ(info(39).effectInfos[1].iscanget, Effect::AHEAD);
}

TEST_F(ActivityTest, theTimeBeforeTheLoginCounts) {
  logInWith({}, R"("actorInfo": {"totalOnlineTime": 50}, "activitys": [{"activityId": 1, "effectInfos": [
      {"sort": 1, "iscanget": 3, "conditiontype": 102, "condition2": 60}]}])");
  passTime(11);
  EXPECT_TRUE(server_.wasSent(230012, "{}"));
}

// An answer ends the question, whatever it says: ten without one would close the link.
TEST_F(ActivityTest, aRefusedOpeningIsAskedForAgainLater) {
  logIn();
  server_.answer(230010, R"({"rs": 0})");
  takeSentCommands();
  passTime(125);
  EXPECT_GE(std::ranges::count(takeSentCommands(), 230010), 1);
  passTime(6);
  EXPECT_EQ(std::ranges::count(takeSentCommands(), 230010), 2);
  server_.answer(230010, R"({"rs": 1, "nextOpenId": 110})");  // in less than a second, which the server rounds down
  passTime(6);
  takeSentCommands();
  passTime(6);
  EXPECT_EQ(std::ranges::count(takeSentCommands(), 230010), 2);
}

TEST_F(ActivityTest, aNewDayBeginsDailyOnesAnew) {
  give(R"([{"activityId": 1, "resettime": 1, "already": 50, "total": 90, "effectInfos": [
      {"sort": 1, "iscanget": 4, "limit": 1, "totalLimit": 300}, {"sort": 2, "iscanget": 2, "limit": 2, "totalLimit": 40}]},
      {"activityId": 2, "effectInfos": [{"sort": 1, "iscanget": 4}]}])");
  EXPECT_FALSE(activities_.isActivityHide(info(1)));
  EXPECT_TRUE(activities_.isActivityHide(info(2)));
  activities_.resetCountSyncData();
  EXPECT_EQ(info(1).already, 0);
  EXPECT_EQ(info(1).total, 40);
  EXPECT_EQ(info(1).effectInfos[0].iscanget, Effect::AHEAD);
  EXPECT_EQ(info(1).effectInfos[1].iscanget, Effect::OFFER);
  EXPECT_EQ(info(1).effectInfos[1].limit, 0);
  EXPECT_TRUE(activities_.isActivityHide(info(2)));
}

TEST_F(ActivityTest, progressIsToldByPlaceAndRow) {
  give(R"([{"activityId": 1, "uitype": 4, "total": 90, "buttons": [{"type": 1, "name": "立刻前往"}],
            "effectInfos": [{"sort": 1, "iscanget": 3}, {"sort": 2, "iscanget": 3}]}])");
  receive(230007, R"({"activityInfo": [{"activityId": 9}, {"activityId": 1, "already": 60, "buttons": [{"type": 2}],
            "effectInfos": [{"sort": 2, "iscanget": 1}, {"sort": 7, "iscanget": 1}]}]})");
  EXPECT_EQ(info(1).already, 60);
  EXPECT_EQ(info(1).total, 90);
  EXPECT_EQ(info(1).buttons[0].name, "立刻领取");
  EXPECT_EQ(info(1).effectInfos[0].iscanget, Effect::AHEAD);
  EXPECT_EQ(badge(RedPointType::ACTIVITY), 2);
}

TEST_F(ActivityTest, limitedOnesAreListedOnce) {
  auto& limited = proxy<LimitedActivityProxy>();
  logInWith({}, R"("limitActivitys": [{"activityId": 7, "uitype": 105, "effectId": 1, "endTime": 9999999999}])");
  receive(230011, R"({"rs": 1, "activityInfo": [{"activityId": 7, "uitype": 105, "effectId": 1, "endTime": 9999999999},
            {"activityId": 8, "uitype": 105, "effectId": 1, "endTime": 9999999999}]})");
  EXPECT_EQ(limited.getLimitActivityInfo().size(), 2u);
  EXPECT_EQ(badge(RedPointType::LIMIT_ACTIVITY), 2);  // a free forging in each
  receive(230009, R"({"activityInfo": {"activityId": 8, "uitype": 105, "effectId": 1, "endTime": 0}})");
  EXPECT_EQ(limited.getLimitActivityInfo().size(), 2u);
  EXPECT_EQ(badge(RedPointType::LIMIT_ACTIVITY), 1);
  receive(230008, R"({"activityIds": [7, 0, 99]})");
  EXPECT_EQ(limited.getLimitActivityInfo().size(), 1u);
}

TEST_F(ActivityTest, anItemLeadsToTheScreenThatItNamesOrToThatOfItsKind) {
  auto& limited = proxy<LimitedActivityProxy>();
  logInWith({}, R"("limitActivitys": [{"activityId": 7, "uitype": 112, "effectId": 1, "endTime": 9999999999},
            {"activityId": 8, "uitype": 125, "effectId": 1, "endTime": 9999999999}])");
  EXPECT_EQ(limited.getRunningScreen("CollectBlessModule", 125), "CollectBlessModule");
  EXPECT_EQ(limited.getRunningScreen("SmashEggModule", 125), "RichPowerfulVillageModule");
  EXPECT_EQ(limited.getRunningScreen("SmashEggModule", 111), "");
}

// The card can be claimed as long as it is owned, also when none is for sale any more.
TEST_F(ActivityTest, aWeekCardPaysOnceADay) {
  auto& cards = proxy<ChargeCardProxy>();
  logInWith({}, R"("chargeCardOpenInfo": {"chargeCardInfo": [{"id": 1, "remainTimes": 2}]})");
  EXPECT_EQ(cards.getWeekCardOpenInfo(), 0);
  EXPECT_EQ(badge(RedPointType::ACTIVITY), 1);
  receive(490001, R"({"rs": 0, "id": 1, "remainTimes": 1})");
  EXPECT_EQ(badge(RedPointType::ACTIVITY), 0);
  cards.resetCountSyncData();
  EXPECT_TRUE(cards.isRewardReady());
  receive(490001, R"({"rs": 0, "id": 1, "remainTimes": 0})");
  EXPECT_FALSE(cards.getWeekCardInfo());
}

}  // namespace
