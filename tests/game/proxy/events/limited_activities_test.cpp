// What the player has done in limited activities of each kind: free tries, new days and what answers change.
#include "game/proxy/army/army_test.h"
#include "game/proxy/events/general_and_soldier_proxy.h"
#include "game/proxy/events/jing_jue_city_proxy.h"
#include "game/proxy/events/legion_rich_proxy.h"
#include "game/proxy/events/lion_turntable_proxy.h"
#include "game/proxy/events/luck_turntable_proxy.h"
#include "game/proxy/events/martial_teach_proxy.h"
#include "game/proxy/player/red_point_proxy.h"

namespace {

class LimitedActivitiesTest : public ArmyTest {
 protected:
  static constexpr int id = 7;
  void begin(int uitype, const std::string& record) {
    logInWith({}, R"("limitActivitys": [{"activityId": 7, "effectId": 1, "endTime": 9999999999, "uitype": )" +
                      std::to_string(uitype) + "}], " + record);
  }
  int badge() { return proxy<RedPointProxy>().getRedPointById(id); }
};

// A refusal costs nothing, an answer counts once, and a new day brings the free try back.
TEST_F(LimitedActivitiesTest, freeTriesAreCountedAtTheAnswer) {
  auto& lion = proxy<LionTurntableProxy>();
  begin(ActivityDefine::LIMIT_LIONTURNTABLE_ID, R"("leoneInfo": [{"activityId": 7, "lastSoldierType": 106}])");
  EXPECT_EQ(badge(), 1);
  EXPECT_TRUE(lion.spin(id, 1));
  EXPECT_FALSE(lion.spin(id, 1));
  receive(230045, R"({"rs": -1})");
  EXPECT_EQ(badge(), 1);
  EXPECT_TRUE(lion.spin(id, 1));
  receive(230045, R"({"rs": 0, "draftType": 1, "info": {"activityId": 7, "freeTime": 1, "soldierNum": 5}})");
  EXPECT_EQ(badge(), 0);
  lion.resetCountSyncData();
  EXPECT_EQ(badge(), 1);

  auto& martial = proxy<MartialTeachProxy>();
  begin(ActivityDefine::LIMIT_MARTIALTEACH_ID, R"("martialInfos": [])");
  EXPECT_EQ(badge(), 1);  // also without a record
  martial.learn(id, 2, 10);
  receive(230032, R"({"rs": 0, "learnTimes": 10})");
  EXPECT_EQ(badge(), 1);
  martial.learn(id, 2, 0);
  receive(230032, R"({"rs": 0, "learnTimes": 11})");
  EXPECT_EQ(badge(), 0);
  EXPECT_EQ(martial.recordOf(id).learnTimes, 11);
}

TEST_F(LimitedActivitiesTest, aNewDayBringsFreeSpinsAndKeepsThoseThatWereEarned) {
  auto& luck = proxy<LuckTurntableProxy>();
  begin(ActivityDefine::LIMIT_LUCKTURNTABLE_ID, R"("luckyCoronaInfos": [{"id": 7, "times": 4, "freeTimes": 0}])");
  EXPECT_EQ(badge(), 4);
  luck.resetCountSyncData();
  EXPECT_EQ(luck.recordOf(id).times, 5);
  luck.resetCountSyncData();  // yesterday's free try is gone
  EXPECT_EQ(luck.recordOf(id).times, 5);
}

// A server that is newer than the tables names rules that they lack: then the screen doesn't open.
TEST_F(LimitedActivitiesTest, whatCannotBeOpenedHasNoBadge) {
  logInWith({}, R"("limitActivitys": [{"activityId": 7, "effectId": 99, "endTime": 9999999999, "uitype": 123}],
            "luckyCoronaInfos": [{"id": 7, "times": 4, "freeTimes": 1}])");
  EXPECT_EQ(proxy<LuckTurntableProxy>().recordOf(id).times, 4);
  EXPECT_EQ(badge(), 0);
}

TEST_F(LimitedActivitiesTest, piecesOfNewKindsAreAdded) {
  auto& soldiers = proxy<GeneralAndSoldierProxy>();
  begin(ActivityDefine::LIMIT_JIANG_BING_ID,
        R"("theleague": [{"activityId": 7, "free": 1, "attr": [{"type": 1, "value": 3}]}])");
  soldiers.recruit(id, 10);
  receive(230024, R"({"rs": 0, "attr": [{"type": 1, "value": 8}, {"type": 2, "value": 5}]})");
  auto pieces = soldiers.getSuipianInfos(id);
  ASSERT_EQ(pieces.size(), 2u);
  EXPECT_EQ(pieces[0].currentNum, 8);
  EXPECT_EQ(pieces[1].currentNum, 5);
  EXPECT_EQ(badge(), 1);  // ten at once use up no free try
  for (int paid : {0, 1}) {
    soldiers.recruit(id, 1);
    receive(230024, R"({"rs": 0})");
    EXPECT_EQ(soldiers.recordOf(id).free, 0) << paid;
  }
  soldiers.train(id, 1);
  receive(230025, R"({"rs": 0, "id": 1, "attr": {"type": 1, "value": 0}})");
  EXPECT_EQ(soldiers.getSuipianInfos(id)[0].currentNum, 0);
}

TEST_F(LimitedActivitiesTest, theTreasureHuntRemembersADoorThatIsToBeChosen) {
  auto& city = proxy<JingJueCityProxy>();
  begin(ActivityDefine::LIMIT_JINGJUECITY_ID,
        R"("tombInfos": [{"activityId": 7, "mergeList": [{"typeId": 3, "times": 2}]}])");
  EXPECT_EQ(city.getJingJueMergeByActIdAndID(id, 3), 2);
  EXPECT_EQ(city.getJingJueMergeByActIdAndID(id, 4), 0);
  city.takeTry(id);
  receive(230046, R"({"rs": 0, "activityId": 7})");
  EXPECT_EQ(city.recordOf(id).buy, 1);
  EXPECT_EQ(city.getJingJueFreeTime(id), 0);
  city.openDoor(id, 4);
  receive(230047, R"({"rs": 0, "freeTimes": 1, "buy": 0, "itemList": [{"pos": 4}, {"pos": 0}]})");
  EXPECT_EQ(city.recordOf(id).opened(), 1);
  EXPECT_EQ(city.recordOf(id).mergeList.size(), 1u);
  EventCounter won(AppEvent::PROXY_JINGJUECITY_OPEN);
  city.openDoor(id, 5);
  receive(230047, R"({"rs": 0, "itemList": [{"pos": 4}, {"pos": 5}, {"pos": 10}]})");
  EXPECT_THAT(won.last.doors, testing::ElementsAre(5)) << "what lay behind the fourth door was won before";
  city.resetDoors(id);
  receive(230048, R"({"rs": 0})");
  EXPECT_EQ(city.recordOf(id).opened(), 0);
}

TEST_F(LimitedActivitiesTest, whoLeavesHisLegionLosesItsRiches) {
  auto& riches = proxy<LegionRichProxy>();
  begin(ActivityDefine::LIMIT_LEGIONRICH_ID, R"("legionRichInfos": [])");
  proxy<RoleProxy>().setLegionId(Id{1});
  receive(230055, R"({"info": {"activityId": 7, "missionInfos": [{"id": 1, "remainTimes": 2}, {"id": 2}]}})");
  EXPECT_EQ(badge(), 2);
  riches.askMembers(id, 2);
  receive(230054, R"({"rs": 0, "id": 2, "myRank": 3})");
  EXPECT_EQ(riches.getLegionRichMemberInfoById(2)->myRank, 3);
  EXPECT_EQ(riches.getLegionRichMemberInfoById(1), nullptr);
  proxy<RoleProxy>().setLegionId({});
  MsgCenter::sendNotification(AppEvent::PROXY_LEGION_MAINSCENE_BUILDING_UPDATE);
  EXPECT_EQ(badge(), 0);
}

}  // namespace
