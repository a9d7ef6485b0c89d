// Regular and limited activities: what begins, pays out and ends.
#include "game/proxy/army/army_test.h"
#include "game/proxy/events/activity_proxy.h"
#include "game/proxy/events/charge_card_proxy.h"
#include "game/proxy/events/limited_activity_proxy.h"
#include "game/proxy/player/red_point_proxy.h"

namespace {

using enum ActivityProxy::Command;

// Regular activities of the stand-in server.
constexpr int kOnlineGifts = 104, kLoginGifts = 105, kPowerRanking = 106, kOffers = 107;
constexpr int kQuickSupplies = 110;  // run from the 120th to the 300th second
constexpr int kDailySupplies = GameActivityOpen::FREE_SUPPLIES;

constexpr int64_t kFarOff = 9'999'999'999;  // Unix seconds

class ActivityTest : public ArmyTest {
 protected:
  using Effect = ActivityInfo::Effect;
  using Button = ActivityInfo::Button;

  void logInWithActivities(const std::vector<Json>& activities) {
    logInWith({}, R"("activitys": )" + Json(activities).dump());
  }
  void logInWithLimitedActivities(const std::vector<Json>& activities) {
    logInWith({}, R"("limitActivitys": )" + Json(activities).dump());
  }
  static Json limitedActivity(int id, int kind, int64_t endTime = kFarOff) {
    return {{"activityId", id}, {"uitype", kind}, {"effectId", 1}, {"endTime", endTime}};
  }

  // A row of rewards as messages tell of it. `more` are further fields.
  static Json row(int number, Effect::State state, Json more = Json::object()) {
    more["sort"] = number;
    more["iscanget"] = state;
    return more;
  }

  const ActivityInfo& activity(int id) {
    const ActivityInfo* found = activities_.getDataById(id);
    if (found) return *found;
    static const ActivityInfo none;
    ADD_FAILURE() << "no activity " << id;
    return none;
  }
  int stateOfRow(int activityId, size_t row) { return activity(activityId).effectInfos[row].iscanget; }
  int badge(RedPointType type) { return proxy<RedPointProxy>().getRedPointNum(type); }

  ActivityProxy& activities_ = proxy<ActivityProxy>();
};

TEST_F(ActivityTest, aRewardIsTakenOnceAndAnOfferIsCounted) {
  logIn();
  const int badgeBefore = badge(RedPointType::ACTIVITY);
  const int64_t goldBefore = attribute(Power::POWER_gold);

  const Effect& giftOfSecondDay = activity(kLoginGifts).effectInfos[1];
  EXPECT_TRUE(activities_.claim(activity(kLoginGifts), giftOfSecondDay));
  EXPECT_FALSE(activities_.claim(activity(kLoginGifts), giftOfSecondDay)) << "the first request has no answer yet";
  passTime(0.2);
  EXPECT_EQ(stateOfRow(kLoginGifts, 1), Effect::TAKEN);
  EXPECT_EQ(attribute(Power::POWER_gold), goldBefore + 50);
  EXPECT_EQ(badge(RedPointType::ACTIVITY), badgeBefore - 1);

  EXPECT_TRUE(activities_.buy(activity(kOffers), activity(kOffers).effectInfos[0]));
  passTime(0.2);
  EXPECT_EQ(activity(kOffers).effectInfos[0].limit, 1);
  EXPECT_EQ(stateOfRow(kOffers, 0), Effect::OFFER);
  EXPECT_EQ(attribute(Power::POWER_gold), goldBefore + 50 - 120);

  constexpr size_t rewardOfOwnRank = 1;
  EXPECT_TRUE(activities_.claimButton(activity(kPowerRanking), rewardOfOwnRank));
  passTime(0.2);
  EXPECT_EQ(activity(kPowerRanking).buttons[rewardOfOwnRank].type, Button::TAKEN);
  EXPECT_EQ(stateOfRow(kPowerRanking, 4), Effect::AHEAD);
}

// The operator may change an activity while a tap in it waits for its answer.
TEST_F(ActivityTest, anAnswerAboutAButtonThatIsGoneChangesNoOther) {
  auto activityWithButtons = [](size_t buttons) {
    return Json{{"activityId", 7},
                {"buttons", std::vector<Json>(buttons, Json{{"type", Button::GO}})},
                {"effectInfos", Json::array({row(1, Effect::REWARD)})}};
  };
  logInWithActivities({activityWithButtons(2)});
  EXPECT_TRUE(activities_.claimButton(activity(7), 1));

  receive(RegularActivities::REGULAR_LIST, Json{{"rs", 0}, {"activitys", Json::array({activityWithButtons(1)})}});
  ASSERT_EQ(activity(7).buttons.size(), 1u);

  receive(CLAIM, R"({"rs": 0})");
  EXPECT_EQ(activity(7).buttons[0].type, Button::GO);
}

TEST_F(ActivityTest, activitiesBeginAndEndByThemselves) {
  logIn();
  const size_t countBefore = activities_.getActivityInfo().size();
  EXPECT_FALSE(activities_.getDataById(kQuickSupplies));

  passTime(125);
  EXPECT_TRUE(activities_.getDataById(kQuickSupplies));
  EXPECT_EQ(activities_.getActivityInfo().size(), countBefore + 1);
  EXPECT_TRUE(std::ranges::is_sorted(activities_.getActivityInfo(), {}, &ActivityInfo::sort));
  EXPECT_EQ(stateOfRow(kOnlineGifts, 1), Effect::REWARD) << "for two minutes in the game";
  EXPECT_EQ(stateOfRow(kOnlineGifts, 2), Effect::AHEAD);
  EXPECT_EQ(stateOfRow(kPowerRanking, 4), Effect::AHEAD) << "it isn't won by waiting";

  passTime(185);
  EXPECT_FALSE(activities_.getDataById(kQuickSupplies));
  EXPECT_EQ(stateOfRow(kDailySupplies, 0), Effect::REWARD) << "for five minutes of today";
  EXPECT_EQ(stateOfRow(kDailySupplies, 1), Effect::AHEAD);
}

TEST_F(ActivityTest, timeOnlineBeforeTheLoginCounts) {
  const Json minuteOnline = row(1, Effect::AHEAD, {{"conditiontype", Effect::ONLINE}, {"condition2", 60}});
  const Json gifts{{"activityId", 1}, {"effectInfos", Json::array({minuteOnline})}};
  logInWith({}, R"("actorInfo": {"totalOnlineTime": 50}, "activitys": )" + Json::array({gifts}).dump());

  passTime(11);

  EXPECT_TRUE(server_.wasSent(GET_ONLINE_TIME, "{}")) << "a reward for 60 seconds online is due";
}

// A refusal counts as an answer. After ten questions without any, the client would close the link.
TEST_F(ActivityTest, anActivityThatIsLateIsAskedForAgainLater) {
  logIn();
  server_.answer(RegularActivities::BEGUN, R"({"rs": 0})");
  takeSentCommands();
  passTime(125);
  EXPECT_GE(std::ranges::count(takeSentCommands(), RegularActivities::BEGUN), 1);
  passTime(6);
  EXPECT_EQ(std::ranges::count(takeSentCommands(), RegularActivities::BEGUN), 2);

  // The activity begins in less than a second, which the server rounds down to 0.
  server_.answer(RegularActivities::BEGUN, R"({"rs": 1, "nextOpenId": 110})");
  passTime(6);
  takeSentCommands();
  passTime(6);
  EXPECT_EQ(std::ranges::count(takeSentCommands(), RegularActivities::BEGUN), 2);
}

TEST_F(ActivityTest, aNewDayBeginsDailyActivitiesAnew) {
  constexpr int daily = 1, lasting = 2;
  const Json reward = row(1, Effect::TAKEN, {{"limit", 1}, {"totalLimit", 300}});
  const Json offer = row(2, Effect::OFFER, {{"limit", 2}, {"totalLimit", 40}});
  const Json beginsAnew{
      {"activityId", daily}, {"resettime", 1}, {"already", 50}, {"total", 90}, {"effectInfos", {reward, offer}}};
  const Json goesOn{{"activityId", lasting}, {"effectInfos", Json::array({row(1, Effect::TAKEN)})}};
  logInWithActivities({beginsAnew, goesOn});
  EXPECT_FALSE(activities_.isActivityHide(activity(daily)));
  EXPECT_TRUE(activities_.isActivityHide(activity(lasting)));

  activities_.resetCountSyncData();

  EXPECT_EQ(activity(daily).already, 0);
  EXPECT_EQ(activity(daily).total, 40);
  EXPECT_EQ(stateOfRow(daily, 0), Effect::AHEAD);
  EXPECT_EQ(stateOfRow(daily, 1), Effect::OFFER);
  EXPECT_EQ(activity(daily).effectInfos[1].limit, 0);
  EXPECT_TRUE(activities_.isActivityHide(activity(lasting)));
}

TEST_F(ActivityTest, progressFindsButtonsByPlaceAndRowsByNumber) {
  constexpr int unknownActivity = 9, unknownRow = 7;
  const Json go{{"type", Button::GO}, {"name", "立刻前往"}};
  logInWithActivities({Json{{"activityId", 1},
                            {"uitype", ActivityInfo::RECHARGE},
                            {"total", 90},
                            {"buttons", Json::array({go})},
                            {"effectInfos", {row(1, Effect::AHEAD), row(2, Effect::AHEAD)}}}});

  const Json progress{{"activityId", 1},
                      {"already", 60},
                      {"buttons", Json::array({Json{{"type", Button::REWARD}}})},
                      {"effectInfos", {row(2, Effect::REWARD), row(unknownRow, Effect::REWARD)}}};
  receive(PROGRESS_MADE, Json{{"activityInfo", {Json{{"activityId", unknownActivity}}, progress}}});

  EXPECT_EQ(activity(1).already, 60);
  EXPECT_EQ(activity(1).total, 90);
  EXPECT_EQ(activity(1).buttons[0].name, "立刻领取");
  EXPECT_EQ(stateOfRow(1, 0), Effect::AHEAD);
  EXPECT_EQ(badge(RedPointType::ACTIVITY), 2) << "the button and the second row";
}

TEST_F(ActivityTest, aLimitedActivityIsListedOnceUntilItIsWithdrawn) {
  constexpr int forging = ActivityDefine::LIMIT_ACTION_ORDNANCEFORGING_ID;
  constexpr int first = 7, second = 8;
  auto& limitedActivities = proxy<LimitedActivityProxy>();
  logInWithLimitedActivities({limitedActivity(first, forging)});

  const Json begun = Json::array({limitedActivity(first, forging), limitedActivity(second, forging)});
  receive(LimitedActivities::BEGUN, Json{{"rs", 1}, {"activityInfo", begun}});
  EXPECT_EQ(limitedActivities.getLimitActivityInfo().size(), 2u);
  EXPECT_EQ(badge(RedPointType::LIMIT_ACTIVITY), 2) << "a free forging waits in each";

  constexpr int64_t longAgo = 0;
  receive(LimitedActivities::CHANGED, Json{{"activityInfo", limitedActivity(second, forging, longAgo)}});
  EXPECT_EQ(limitedActivities.getLimitActivityInfo().size(), 2u);
  EXPECT_EQ(badge(RedPointType::LIMIT_ACTIVITY), 1);

  receive(ListedActivities::CHECK_END, R"({"activityIds": [7, 0, 99]})");
  EXPECT_EQ(limitedActivities.getLimitActivityInfo().size(), 1u);
}

TEST_F(ActivityTest, anItemLeadsToTheScreenThatItNamesOrToThatOfItsKind) {
  constexpr int blessings = ActivityDefine::LIMIT_COLLECTBLESS_ID, eggs = ActivityDefine::LIMIT_SMASHEGG_ID;
  constexpr int manor = ActivityDefine::LIMIT_RICH_POWERFUL_VILLAGE_ID;
  auto& limitedActivities = proxy<LimitedActivityProxy>();
  logInWithLimitedActivities({limitedActivity(7, blessings), limitedActivity(8, manor)});

  EXPECT_EQ(limitedActivities.getRunningScreen("CollectBlessModule", manor), "CollectBlessModule");
  EXPECT_EQ(limitedActivities.getRunningScreen("SmashEggModule", manor), "RichPowerfulVillageModule");
  EXPECT_EQ(limitedActivities.getRunningScreen("SmashEggModule", eggs), "");
}

// A card pays for as long as the player has it, also when none is for sale any more.
TEST_F(ActivityTest, aWeekCardPaysOnceADay) {
  auto& cards = proxy<ChargeCardProxy>();
  logInWith({}, R"("chargeCardOpenInfo": {"chargeCardInfo": [{"id": 1, "remainTimes": 2}]})");
  EXPECT_EQ(cards.getWeekCardOpenInfo(), 0) << "none is for sale";
  EXPECT_EQ(badge(RedPointType::ACTIVITY), 1);

  receive(ChargeCardProxy::TAKE_REWARD, R"({"rs": 0, "id": 1, "remainTimes": 1})");
  EXPECT_EQ(badge(RedPointType::ACTIVITY), 0);

  cards.resetCountSyncData();
  EXPECT_TRUE(cards.isRewardReady());
  receive(ChargeCardProxy::TAKE_REWARD, R"({"rs": 0, "id": 1, "remainTimes": 0})");
  EXPECT_FALSE(cards.getWeekCardInfo());
}

}  // namespace
