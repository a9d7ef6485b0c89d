#include "game/proxy/world/bandit_dungeon_proxy.h"

#include "game/modules/war.h"
#include "game/modules/world.h"
#include "game/proxy/army/team.h"
#include "game/proxy/city/city_test.h"
#include "game/proxy/world/map_military_proxy.h"
#include "game/receive.h"

namespace {

using enum BanditDungeonProxy::Command;

constexpr int kCamp = 71;  // the camp that the messages below tell of

class BanditDungeonTest : public CityTest {
 protected:
  BanditDungeonProxy& bandits_ = proxy<BanditDungeonProxy>();
};

TEST_F(BanditDungeonTest, aCampStandsOnOneTileAndRestsByItsOwnClock) {
  logIn();
  receive(CAMPS_CHANGED, R"({"infos": [{"id": 71, "x": 10, "y": 20, "eventId": 1, "remainRestTime": 60},
                                       {"id": 72, "x": 11, "y": 20, "eventId": 0, "remainRestTime": 0},
                                       {"id": 73, "x": 13, "y": 20, "eventId": 9999, "remainRestTime": 0}]})");
  ASSERT_TRUE(bandits_.getBanditDungeon(10, 20));
  EXPECT_FALSE(bandits_.getBanditDungeon(13, 20)) << "nothing tells how strong they are";
  EXPECT_FALSE(bandits_.getBanditDungeon(11, 20)) << "a camp that is gone isn't seen";
  EXPECT_EQ(bandits_.getRemainRestTime(kCamp), 60);

  receive(CAMPS_CHANGED, R"({"infos": [{"id": 71, "x": 12, "y": 20, "eventId": 2, "remainRestTime": -1}]})");
  EXPECT_FALSE(bandits_.getBanditDungeon(10, 20));
  EXPECT_EQ(bandits_.getBanditDungeon(12, 20)->eventId, 2);
  EXPECT_EQ(bandits_.getRemainRestTime(kCamp), 60) << "below 0: the rest is as it was";

  // When the rest should be over, the client asks whether it is.
  constexpr auto restsForASecond = R"({"infos": [{"id": 71, "x": 12, "y": 20, "eventId": 2, "remainRestTime": 1}]})";
  auto countQuestionsAnsweredWith = [&](const char* answer) {
    server_.answer(GET_CAMP, answer);
    receive(CAMPS_CHANGED, restsForASecond);
    takeSentCommands();
    passTime(5);
    return std::ranges::count(takeSentCommands(), GET_CAMP);
  };
  EXPECT_EQ(countQuestionsAnsweredWith(R"({"rs": -2, "remainRestTime": 40})"), 1);
  EXPECT_GT(bandits_.getRemainRestTime(kCamp), 30);
  EXPECT_GT(countQuestionsAnsweredWith(R"({"rs": -2, "remainRestTime": 0})"), 1) << "not yet, by the server's clock";

  server_.ignore(GET_CAMP);
  receive(CAMPS_CHANGED, restsForASecond);
  passTime(2);
  EXPECT_TRUE(server_.wasSent(GET_CAMP, R"({"id": 71})"));
  receive(GET_CAMP, R"({"rs": 0, "banditInfo": {"id": 71, "x": 12, "y": 20, "eventId": 2, "remainRestTime": -1}})");
  takeSentCommands();
  passTime(8);
  EXPECT_FALSE(server_.wasSent(GET_CAMP, "{}")) << "the answer has ended the wait";

  server_.answer(GET_CAMP, R"({"rs": -1})");
  receive(CAMPS_CHANGED, restsForASecond);
  passTime(8);
  EXPECT_THAT(takeSentCommands(), testing::Contains(GET_CAMP).Times(1))
      << "a refusal ends the wait, too, though it names no camp";
}

TEST_F(BanditDungeonTest, aRefusedAttackTellsHowTheCampsAreNow) {
  logIn();
  receive(CAMPS_CHANGED, R"({"infos": [{"id": 71, "x": 10, "y": 20, "eventId": 1}]})");
  auto attackInVain = [this](const char* campNow) {
    constexpr int infantry = 101;
    constexpr bool skipsReplay = false;
    server_.answer(ATTACK, R"({"rs": -1})");
    server_.answer(GET_CAMP, campNow);
    bandits_.attack(kCamp, {{1, infantry, 60}}, skipsReplay);
    passTime(0.5);
  };

  attackInVain(R"({"rs": -2, "remainRestTime": 40})");
  EXPECT_GT(bandits_.getRemainRestTime(kCamp), 30);
  attackInVain(R"({"rs": -1})");
  EXPECT_FALSE(bandits_.getBanditDungeon(10, 20)) << "it is gone";
}

TEST_F(BanditDungeonTest, campsThatHaveGoneMeanwhileAreNotThereAfterALogin) {
  logIn();
  ASSERT_FALSE(bandits_.getAllBandData().empty());
  receive(LOGIN_SNAPSHOT, R"({"banditDungeonInfos": [{"id": 71, "x": 10, "y": 20, "eventId": 1}]})");
  EXPECT_EQ(bandits_.getAllBandData().size(), 1u);
}

TEST_F(BanditDungeonTest, theGuideLeadsToACampThatCanBeFought) {
  logIn();
  EXPECT_TRUE(bandits_.getOneBanditPosition()) << "the stand-in server has some near every city";

  receive(CAMPS_CHANGED, R"({"infos": [{"id": 1, "x": 1, "y": 1, "eventId": 5, "remainRestTime": 60},
                                       {"id": 2, "x": 1, "y": 2, "eventId": 0, "remainRestTime": 0},
                                       {"id": 3, "x": 1, "y": 3, "eventId": 5, "remainRestTime": 0},
                                       {"id": 4, "x": 1, "y": 4, "eventId": 7, "remainRestTime": 0}]})");
  EXPECT_EQ(bandits_.getOneBanditPosition(), (WorldTile{1, 3}));
  EXPECT_EQ(bandits_.getOneBanditPosition(10), (WorldTile{1, 4})) << "the task wants bandits of this level";
  EXPECT_EQ(bandits_.getOneBanditPosition(50), (WorldTile{1, 3})) << "there are none of this level, so any will do";
}

// The battle opens behind the answer: the victory over the last camp is proclaimed when it has closed. All of it counts
// as exploits, and for the plans of the central plains.
TEST_F(BanditDungeonTest, theVictoryOverAllCampsIsProclaimedAndRewarded) {
  constexpr int firstCampRests = 100;  // seconds
  constexpr bool skipsReplay = false;
  const std::string proclamation(Modules::TellTheWorldModule.name);
  const std::string battle(Modules::BattleModule.name);
  auto& military = proxy<MapMilitaryProxy>();
  server_.play("veteran");
  logIn();
  const int64_t goldBefore = attribute(Power::POWER_gold);
  const int boxesBefore = military.getRewardNum();

  Team team;
  team.fill(Team::Best::FIGHT);
  passTime(firstCampRests);
  for (int camp : {2, 3, 1}) {
    EXPECT_FALSE(bandits_.getAllBandData().empty());
    bandits_.attack(camp, team.slots(), skipsReplay);
    passTime(0.5);
    EXPECT_EQ(ui_->openedModules.back().moduleName, battle);
  }
  EXPECT_TRUE(bandits_.getAllBandData().empty());

  ui_->shownModules = {battle};
  passTime(10);
  EXPECT_EQ(ui_->openedModules.back().moduleName, battle);
  ui_->shownModules.clear();
  passTime(3);
  EXPECT_EQ(ui_->openedModules.back().moduleName, proclamation);

  EXPECT_GT(military.getRewardNum(), boxesBefore);
  for (int task : {1, 2}) {
    military.takeTask(task);
    passTime(0.2);
  }
  ASSERT_EQ(military.getPlainsChapterInfo().state, PlainsChapterInfo::READY);
  military.takeChapter(1);
  passTime(0.2);
  EXPECT_EQ(military.getPlainsChapterInfo().id, 2);
  EXPECT_EQ(attribute(Power::POWER_gold), goldBefore + 10);
}

}  // namespace
