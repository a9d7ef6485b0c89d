// Teams away from home, attacks on their way to the city, and the wounded.
#include "game/proxy/army/army_test.h"
#include "game/proxy/player/red_point_proxy.h"
#include "game/proxy/world/world_proxy.h"

namespace {

using testing::ElementsAre;

using enum MarchProxy::Command;

class MarchTest : public ArmyTest {
 protected:
  static int badge() { return proxy<RedPointProxy>().getRedPointNum(RedPointType::TEAM); }
};

TEST_F(MarchTest, theTimeUntilATeamArrivesIsKnown) {
  constexpr int attacker = 1, gatherer = 2, idler = 3;
  logInWith({});
  receive(TEAMS_CHANGED, R"({"list": [
    {"id": 1, "type": 1, "totalTime": 3600, "alreadyTime": 600},  // attacks
    {"id": 2, "type": 3, "totalTime": 3600, "alreadyTime": 600, "product": 2, "load": 2000},  // gathers 2 a second
    {"id": 3, "type": 3, "totalTime": 3600},  // gathers nothing
    {"id": 4, "type": 6}  // a guest
    ]})");
  EXPECT_EQ(marches_.getMarchRemainTime(attacker), 3000);
  EXPECT_EQ(marches_.getMarchRemainTime(gatherer), 1500);
  EXPECT_EQ(marches_.getGathered(*marches_.find(gatherer)), 600);
  EXPECT_EQ(marches_.getMarchRemainTime(idler), 0);

  passTime(900);
  EXPECT_EQ(marches_.getGathered(*marches_.find(gatherer)), 2000) << "no more than the team can carry";
  EXPECT_EQ(marches_.getMarchCount(), 3);
  EXPECT_EQ(marches_.getBeStationInfo().size(), 1);
  EXPECT_EQ(badge(), 3);

  receive(RETREAT, R"({"rs": 0, "id": 1})");
  EXPECT_EQ(marches_.find(attacker)->type, March::RETURN);

  receive(TEAM_GONE, R"({"rs": 0, "id": 1})");
  EXPECT_FALSE(marches_.find(attacker));
  EXPECT_EQ(marches_.getMarchRemainTime(attacker), 0);
}

// Several equal requests that wait for their answers at the same time would close the link.
TEST_F(MarchTest, theDefenderIsAskedForOnceAtATime) {
  logIn();
  passTime(0.5);
  server_.forgetSent();

  server_.ignore(ASK_FOR_DEFENDER);
  for (int id = 1; id < 7; ++id) {
    const Json guest{{"id", id}, {"type", int(March::HELP_ME)}};
    receive(TEAM_CHANGED, Json{{"rs", 0}, {"taskTeamInfo", guest}});
  }
  passTime(0.2);
  EXPECT_THAT(takeSentCommands(), ElementsAre(ASK_FOR_DEFENDER));

  server_.answer(ASK_FOR_DEFENDER, R"({"rs": 0, "id": 3})");
  server_.push(ASK_FOR_DEFENDER, R"({"rs": 0, "id": 3})");
  passTime(0.3);
  EXPECT_EQ(marches_.find(3)->state, TaskTeamInfo::DEFENDS_CITY);
  EXPECT_NE(marches_.find(2)->state, TaskTeamInfo::DEFENDS_CITY);
}

TEST_F(MarchTest, eachAttackOnTheCityIsAnnouncedOnce) {
  logInWith({}, R"("infos": [{"key": 5, "time": 100}])");
  EXPECT_TRUE(marches_.hadBeingAttacked());

  receive(ATTACKS_CHANGED, R"({"infos": [{"key": 5, "time": 500}]})");
  EXPECT_EQ(marches_.getAttackRemainTime(5), 100) << "an attack never lands later than it was said to";
  EXPECT_FALSE(marches_.hadBeingAttacked());

  receive(ATTACKS_CHANGED, R"({"infos": [{"key": 6, "time": 40}]})");
  EXPECT_TRUE(marches_.hadBeingAttacked());

  receive(ATTACK_ENDED, R"({"rs": 0, "key": 6})");
  EXPECT_EQ(marches_.getAttactionData().size(), 1);

  receive(CITY_MOVED_BY_SERVER, R"({"x": 3, "y": 4})");
  EXPECT_TRUE(marches_.getAttactionData().empty());
  EXPECT_FALSE(marches_.hadBeingAttacked());

  receive(ATTACKS_CHANGED, R"({"infos": [{"key": 5, "time": 500}]})");
  EXPECT_TRUE(marches_.hadBeingAttacked());
}

// When the player's city has moved, the server tells of his teams anew.
TEST_F(MarchTest, marchesAndAttacksAreForgottenWhenTheCityMoves) {
  logInWith({}, R"("list": [{"id": 1, "type": 1, "totalTime": 600}], "infos": [{"key": 5, "time": 100}])");
  receive(WorldProxy::MOVE_CITY, R"({"rs": -1})");
  receive(ItemProxy::MOVE_CITY_AT_RANDOM, R"({"rs": -1})");
  EXPECT_EQ(marches_.getQueueWorkCount(), 2) << "one march and one attack";

  receive(ItemProxy::MOVE_CITY_AT_RANDOM, R"({"rs": 0, "x": 30, "y": 40})");
  EXPECT_TRUE(marches_.getAttactionData().empty()) << "no attacker finds the city at its new place";
  EXPECT_EQ(marches_.getMarchCount(), 1) << "a move to a random place ends only the attacks";

  receive(ATTACKS_CHANGED, R"({"infos": [{"key": 6, "time": 100}]})");
  receive(WorldProxy::MOVE_CITY, R"({"rs": 0, "x": 30, "y": 40})");
  EXPECT_EQ(marches_.getQueueWorkCount(), 0);
  EXPECT_EQ(marches_.getMarchRemainTime(1), 0);
  EXPECT_EQ(badge(), 0);

  // The news of a team from the new place may come before the answer.
  receive(TEAM_CHANGED,
          R"({"rs": 0, "taskTeamInfo": {"id": 1, "type": 1, "startx": 50, "starty": 60, "totalTime": 600}})");
  receive(WorldProxy::MOVE_CITY, R"({"rs": 0, "x": 50, "y": 60})");
  EXPECT_EQ(marches_.getMarchCount(), 1);
}

// A second team would find nothing to do there, whether the player is in a legion or not.
TEST_F(MarchTest, aTeamHoldsThePointWhereItGathers) {
  logInWith({}, R"("list": [{"id": 1, "type": 3, "x": 5, "y": 6}, {"id": 2, "type": 1, "x": 7, "y": 8}])");
  EXPECT_TRUE(marches_.isTeammateRes({.tile = {5, 6}}));
  EXPECT_FALSE(marches_.isTeammateRes({.tile = {7, 8}})) << "this team is still on its way to an attack";
}

TEST_F(MarchTest, theNumberOfTeamsAwayFromHomeIsLimited) {
  logInWith({}, R"("list": [{"id": 1, "type": 1}])");
  EXPECT_EQ(marches_.getTroopCount(), 3) << "without a VIP level";
  EXPECT_FALSE(marches_.isMarchLimitReached());

  receive(TEAMS_CHANGED, R"({"list": [{"id": 2, "type": 2}, {"id": 3, "type": 1}, {"id": 4, "type": 1}]})");
  EXPECT_TRUE(marches_.isMarchLimitReached()) << "also with more teams than the limit";
}

class WoundedTest : public ArmyTest {};

TEST_F(WoundedTest, theServerTellsWhoIsStillWounded) {
  constexpr int cavalry = 201;
  logInWith({}, R"("soldiers": [{"typeid": 101, "num": 5}, {"typeid": 201, "num": 6}])");
  receive(SoldierProxy::HEAL, R"({"rs": -1})");
  EXPECT_EQ(soldiers_.getBadSoldiersList().size(), 2);

  EventCounter changed(AppEvent::BAD_SOLDIER_LIST_UPDATE);
  receive(SoldierProxy::HEAL, R"({"rs": 0, "soldiers": [{"typeid": 201, "num": 6}]})");
  EXPECT_EQ(soldiers_.getBadSoldiersList().front().typeid_, cavalry);
  EXPECT_EQ(proxy<RedPointProxy>().getRedPointNum(RedPointType::TEAM), 1);
  EXPECT_EQ(changed.times, 1);
}

}  // namespace
