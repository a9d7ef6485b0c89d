// What the player has done in limited activities of each kind: free tries, new days and what answers change.
#include "game/proxy/events/general_and_soldier_proxy.h"
#include "game/proxy/events/jing_jue_city_proxy.h"
#include "game/proxy/events/legion_rich_proxy.h"
#include "game/proxy/events/limited_activity_test.h"
#include "game/proxy/events/lion_turntable_proxy.h"
#include "game/proxy/events/luck_turntable_proxy.h"
#include "game/proxy/events/martial_teach_proxy.h"

namespace {

class LimitedActivitiesTest : public LimitedActivityTest {};

TEST_F(LimitedActivitiesTest, onlyAGrantedTryUsesUpTheFreeOneOfTheDay) {
  auto& lion = proxy<LionTurntableProxy>();
  logInWithActivity(ActivityDefine::LIMIT_LIONTURNTABLE_ID,
                    R"("leoneInfo": [{"activityId": 7, "lastSoldierType": 106}])");
  EXPECT_EQ(badge(), 1);

  EXPECT_TRUE(lion.spin(kActivity, 1));
  EXPECT_FALSE(lion.spin(kActivity, 1)) << "the first request has no answer yet";
  receive(LionTurntableProxy::SPIN, R"({"rs": -1})");
  EXPECT_EQ(badge(), 1);

  EXPECT_TRUE(lion.spin(kActivity, 1));
  receive(LionTurntableProxy::SPIN,
          R"({"rs": 0, "draftType": 1, "info": {"activityId": 7, "freeTime": 1, "soldierNum": 5}})");
  EXPECT_EQ(badge(), 0);

  lion.resetCountSyncData();
  EXPECT_EQ(badge(), 1);

  auto& martial = proxy<MartialTeachProxy>();
  constexpr int teacher = 2, freeLesson = 0;
  logInWithActivity(ActivityDefine::LIMIT_MARTIALTEACH_ID, R"("martialInfos": [])");
  EXPECT_EQ(badge(), 1) << "also without a record";

  martial.learn(kActivity, teacher, 10);
  receive(MartialTeachProxy::LEARN, R"({"rs": 0, "learnTimes": 10})");
  EXPECT_EQ(badge(), 1);

  martial.learn(kActivity, teacher, freeLesson);
  receive(MartialTeachProxy::LEARN, R"({"rs": 0, "learnTimes": 11})");
  EXPECT_EQ(badge(), 0);
  EXPECT_EQ(martial.recordOf(kActivity).learnTimes, 11);
}

TEST_F(LimitedActivitiesTest, aNewDayBringsFreeSpinsAndKeepsThoseThatWereEarned) {
  auto& luck = proxy<LuckTurntableProxy>();
  logInWithActivity(ActivityDefine::LIMIT_LUCKTURNTABLE_ID,
                    R"("luckyCoronaInfos": [{"id": 7, "times": 4, "freeTimes": 0}])");
  EXPECT_EQ(badge(), 4);

  luck.resetCountSyncData();
  EXPECT_EQ(luck.recordOf(kActivity).times, 5);

  luck.resetCountSyncData();
  EXPECT_EQ(luck.recordOf(kActivity).times, 5) << "yesterday's free spin is gone";
}

// A server that is newer than the tables names rules that they lack: then the screen doesn't open.
TEST_F(LimitedActivitiesTest, anActivityThatCannotBeOpenedHasNoBadge) {
  logInWith({}, R"("limitActivitys": [{"activityId": 7, "effectId": 99, "endTime": 9999999999, "uitype": 123}],
            "luckyCoronaInfos": [{"id": 7, "times": 4, "freeTimes": 1}])");

  EXPECT_EQ(proxy<LuckTurntableProxy>().recordOf(kActivity).times, 4);
  EXPECT_EQ(badge(), 0);
}

TEST_F(LimitedActivitiesTest, recruitingCelestialsAddsPiecesAndTrainingUsesThemUp) {
  auto& celestials = proxy<GeneralAndSoldierProxy>();
  logInWithActivity(ActivityDefine::LIMIT_JIANG_BING_ID,
                    R"("theleague": [{"activityId": 7, "free": 1, "attr": [{"type": 1, "value": 3}]}])");

  celestials.recruit(kActivity, 10);
  receive(GeneralAndSoldierProxy::RECRUIT, R"({"rs": 0, "attr": [{"type": 1, "value": 8}, {"type": 2, "value": 5}]})");
  const auto pieces = celestials.getSuipianInfos(kActivity);
  ASSERT_EQ(pieces.size(), 2u);
  EXPECT_EQ(pieces[0].currentNum, 8);
  EXPECT_EQ(pieces[1].currentNum, 5) << "the player had no pieces of this kind";
  EXPECT_EQ(badge(), 1) << "ten at once use up no free try";

  for (bool isPaid : {false, true}) {
    celestials.recruit(kActivity, 1);
    receive(GeneralAndSoldierProxy::RECRUIT, R"({"rs": 0})");
    EXPECT_EQ(celestials.recordOf(kActivity).free, 0) << isPaid;
  }

  celestials.train(kActivity, pieces[0].id);
  receive(GeneralAndSoldierProxy::TRAIN, R"({"rs": 0, "id": 1, "attr": {"type": 1, "value": 0}})");
  EXPECT_EQ(celestials.getSuipianInfos(kActivity)[0].currentNum, 0);
}

TEST_F(LimitedActivitiesTest, aTryInTheTreasureHuntOpensADoorThatPaysOnce) {
  auto& city = proxy<JingJueCityProxy>();
  constexpr int exchangedTwice = 3, neverExchanged = 4;
  logInWithActivity(ActivityDefine::LIMIT_JINGJUECITY_ID,
                    R"("tombInfos": [{"activityId": 7, "mergeList": [{"typeId": 3, "times": 2}]}])");
  EXPECT_EQ(city.getJingJueMergeByActIdAndID(kActivity, exchangedTwice), 2);
  EXPECT_EQ(city.getJingJueMergeByActIdAndID(kActivity, neverExchanged), 0);

  city.takeTry(kActivity);
  receive(JingJueCityProxy::TAKE_TRY, R"({"rs": 0, "activityId": 7})");
  EXPECT_EQ(city.recordOf(kActivity).buy, 1) << "the player may open a door now";
  EXPECT_EQ(city.getJingJueFreeTime(kActivity), 0);

  city.openDoor(kActivity, 4);
  receive(JingJueCityProxy::OPEN_DOORS, R"({"rs": 0, "freeTimes": 1, "buy": 0, "itemList": [{"pos": 4}, {"pos": 0}]})");
  EXPECT_EQ(city.recordOf(kActivity).opened(), 1);
  EXPECT_EQ(city.recordOf(kActivity).mergeList.size(), 1u);

  EventCounter won(AppEvent::PROXY_JINGJUECITY_OPEN);
  city.openDoor(kActivity, 5);
  receive(JingJueCityProxy::OPEN_DOORS, R"({"rs": 0, "itemList": [{"pos": 4}, {"pos": 5}, {"pos": 10}]})");
  EXPECT_THAT(won.last.doors, testing::ElementsAre(5)) << "what lay behind the fourth door was won before";

  city.resetDoors(kActivity);
  receive(JingJueCityProxy::RESET, R"({"rs": 0})");
  EXPECT_EQ(city.recordOf(kActivity).opened(), 0);
}

TEST_F(LimitedActivitiesTest, whoLeavesHisLegionLosesItsRiches) {
  auto& riches = proxy<LegionRichProxy>();
  logInWithActivity(ActivityDefine::LIMIT_LEGIONRICH_ID, R"("legionRichInfos": [])");
  role_.setLegionId(Id{1});
  receive(LegionRichProxy::RICHES_CHANGED,
          R"({"info": {"activityId": 7, "missionInfos": [{"id": 1, "remainTimes": 2}, {"id": 2}]}})");
  EXPECT_EQ(badge(), 2);

  constexpr int firstMission = 1, secondMission = 2;
  riches.askMembers(kActivity, secondMission);
  receive(LegionRichProxy::GET_MEMBERS, R"({"rs": 0, "id": 2, "myRank": 3})");
  EXPECT_EQ(riches.getLegionRichMemberInfoById(secondMission)->myRank, 3);
  EXPECT_EQ(riches.getLegionRichMemberInfoById(firstMission), nullptr);

  role_.setLegionId({});
  MsgCenter::sendNotification(AppEvent::PROXY_LEGION_MAINSCENE_BUILDING_UPDATE);
  EXPECT_EQ(badge(), 0);
}

}  // namespace
