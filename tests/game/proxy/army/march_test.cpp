#include "game/proxy/army/army_test.h"
#include "game/proxy/player/red_point_proxy.h"

namespace {

using testing::ElementsAre;

class MarchTest : public ArmyTest {};

TEST_F(MarchTest, knowsItsTeamsAndWhenTheyArrive) {
  logInWith({});
  receive(80003, R"({"list": [
    {"id": 1, "type": 1, "totalTime": 3600, "alreadyTime": 600},
    {"id": 2, "type": 3, "totalTime": 3600, "alreadyTime": 600, "product": 2, "load": 2000},
    {"id": 3, "type": 3, "totalTime": 3600},
    {"id": 4, "type": 6}]})");
  EXPECT_EQ(marches_.getMarchRemainTime(1), 3000);
  EXPECT_EQ(marches_.getMarchRemainTime(2), 1500);
  EXPECT_EQ(marches_.getGathered(*marches_.find(2)), 600);
  EXPECT_EQ(marches_.getMarchRemainTime(3), 0);  // this team gathers nothing
  passTime(900);
  EXPECT_EQ(marches_.getGathered(*marches_.find(2)), 2000);  // no more than the team can carry
  EXPECT_EQ(marches_.getMarchCount(), 3);
  EXPECT_EQ(marches_.getBeStationInfo().size(), 1);
  EXPECT_EQ(proxy<RedPointProxy>().getRedPointNum(RedPointType::TEAM), 3);

  receive(80017, R"({"rs": 0, "id": 1})");
  EXPECT_EQ(marches_.find(1)->type, March::RETURN);
  receive(80103, R"({"rs": 0, "id": 1})");
  EXPECT_FALSE(marches_.find(1));
  EXPECT_EQ(marches_.getMarchRemainTime(1), 0);
}

// Several equal requests that wait for their answers at the same time would close the link.
TEST_F(MarchTest, asksForTheDefenderOnceAtATime) {
  logIn();
  passTime(0.5);
  server_.forgetSent();
  server_.answer(80019, "null");
  for (int id = 1; id < 7; ++id)
    receive(80104, R"({"rs": 0, "taskTeamInfo": {"id": )" + std::to_string(id) + R"(, "type": 6}})");
  passTime(0.2);
  EXPECT_THAT(takeSentCommands(), ElementsAre(80019));
  server_.answer(80019, R"({"rs": 0, "id": 3})");
  server_.push(80019, R"({"rs": 0, "id": 3})");
  passTime(0.3);
  EXPECT_EQ(marches_.find(3)->state, TaskTeamInfo::DEFENDS_CITY);
  EXPECT_NE(marches_.find(2)->state, TaskTeamInfo::DEFENDS_CITY);
}

TEST_F(MarchTest, announcesAttacksOnce) {
  logInWith({}, R"("infos": [{"key": 5, "time": 100}])");
  EXPECT_TRUE(marches_.hadBeingAttacked());
  EXPECT_FALSE(marches_.hadBeingAttacked());
  receive(80108, R"({"infos": [{"key": 5, "time": 500}, {"key": 6, "time": 40}]})");
  EXPECT_EQ(marches_.getAttackRemainTime(5), 100);  // never later than the attack was to land
  EXPECT_TRUE(marches_.hadBeingAttacked());
  receive(80107, R"({"rs": 0, "key": 6})");
  EXPECT_EQ(marches_.getAttactionData().size(), 1);
  receive(80020, R"({"x": 3, "y": 4})");  // the city stands elsewhere
  EXPECT_TRUE(marches_.getAttactionData().empty());
  EXPECT_FALSE(marches_.hadBeingAttacked());
  receive(80108, R"({"infos": [{"key": 5, "time": 500}]})");
  EXPECT_TRUE(marches_.hadBeingAttacked());
}

// When the player's city has moved, the server tells of his teams anew.
TEST_F(MarchTest, startsAnewWhereTheCityMoves) {
  const std::string away = R"("list": [{"id": 1, "type": 1, "totalTime": 600}], "infos": [{"key": 5, "time": 100}])";
  logInWith({}, away);
  receive(80005, R"({"rs": -1})");
  receive(80011, R"({"rs": -1})");
  EXPECT_EQ(marches_.getQueueWorkCount(), 2);
  receive(80011, R"({"rs": 0, "x": 30, "y": 40})");
  EXPECT_TRUE(marches_.getAttactionData().empty()) << "no attacker finds the city at its new place";
  EXPECT_EQ(marches_.getMarchCount(), 1);
  receive(80005, R"({"rs": 0, "x": 30, "y": 40})");
  EXPECT_EQ(marches_.getMarchCount(), 0);
  EXPECT_EQ(marches_.getMarchRemainTime(1), 0);
  EXPECT_EQ(proxy<RedPointProxy>().getRedPointNum(RedPointType::TEAM), 0);

  receive(80104, R"({"rs": 0, "taskTeamInfo": {"id": 1, "type": 1, "startx": 50, "starty": 60, "totalTime": 600}})");
  receive(80005, R"({"rs": 0, "x": 50, "y": 60})");
  EXPECT_EQ(marches_.getMarchCount(), 1) << "he may be told before the answer comes";
}

// A second team would find nothing to do there, whether he is in a legion or not.
TEST_F(MarchTest, leavesOwnPointsAlone) {
  logInWith({}, R"("list": [{"id": 1, "type": 3, "x": 5, "y": 6}, {"id": 2, "type": 1, "x": 7, "y": 8}])");
  EXPECT_TRUE(marches_.isTeammateRes({.tile = {5, 6}}));
  EXPECT_FALSE(marches_.isTeammateRes({.tile = {7, 8}})) << "this team is on its way";
}

TEST_F(MarchTest, hasALimit) {
  logInWith({}, R"("list": [{"id": 1, "type": 1}])");
  EXPECT_EQ(marches_.getTroopCount(), 3);  // without VIP
  EXPECT_FALSE(marches_.isMarchLimitReached());
  receive(80003, R"({"list": [{"id": 2, "type": 2}, {"id": 3, "type": 1}, {"id": 4, "type": 1}]})");
  EXPECT_TRUE(marches_.isMarchLimitReached());  // also with more marches than the limit
}

class WoundedTest : public ArmyTest {};

TEST_F(WoundedTest, areHealedByTheServersWord) {
  logInWith({}, R"("soldiers": [{"typeid": 101, "num": 5}, {"typeid": 201, "num": 6}])");
  receive(40002, R"({"rs": -1})");
  EXPECT_EQ(soldiers_.getBadSoldiersList().size(), 2);
  EventCounter changed(AppEvent::BAD_SOLDIER_LIST_UPDATE);
  receive(40002, R"({"rs": 0, "soldiers": [{"typeid": 201, "num": 6}]})");
  EXPECT_EQ(soldiers_.getBadSoldiersList().front().typeid_, 201);
  EXPECT_EQ(proxy<RedPointProxy>().getRedPointNum(RedPointType::TEAM), 1);
  EXPECT_EQ(changed.times, 1);
}

}  // namespace
