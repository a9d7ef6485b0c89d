#include "game/proxy/world/bandit_dungeon_proxy.h"

#include "game/modules/war.h"
#include "game/modules/world.h"
#include "game/proxy/army/team.h"
#include "game/proxy/city/city_test.h"
#include "game/proxy/world/map_military_proxy.h"
#include "game/receive.h"

namespace {

class BanditDungeonTest : public CityTest {
 protected:
  BanditDungeonProxy& bandits_ = proxy<BanditDungeonProxy>();
};

TEST_F(BanditDungeonTest, aCampStandsOnOneTileAndRestsByItsOwnClock) {
  logIn();
  receive(340002, R"({"infos": [{"id": 71, "x": 10, "y": 20, "eventId": 1, "remainRestTime": 60},
                                {"id": 72, "x": 11, "y": 20, "eventId": 0, "remainRestTime": 0},
                                {"id": 73, "x": 13, "y": 20, "eventId": 9999, "remainRestTime": 0}]})");
  ASSERT_TRUE(bandits_.getBanditDungeon(10, 20));
  EXPECT_FALSE(bandits_.getBanditDungeon(13, 20)) << "nothing tells how strong they are";
  EXPECT_FALSE(bandits_.getBanditDungeon(11, 20)) << "a camp that is gone isn't seen";
  EXPECT_EQ(bandits_.getRemainRestTime(71), 60);
  receive(340002, R"({"infos": [{"id": 71, "x": 12, "y": 20, "eventId": 2, "remainRestTime": -1}]})");
  EXPECT_FALSE(bandits_.getBanditDungeon(10, 20));
  EXPECT_EQ(bandits_.getBanditDungeon(12, 20)->eventId, 2);
  EXPECT_EQ(bandits_.getRemainRestTime(71), 60) << "below 0: the rest is as it was";

  auto endsRest = [&](const char* answer) {
    server_.answer(340000, answer);
    receive(340002, R"({"infos": [{"id": 71, "x": 12, "y": 20, "eventId": 2, "remainRestTime": 1}]})");
    takeSentCommands();
    passTime(5);
    return std::ranges::count(takeSentCommands(), 340000);
  };
  EXPECT_EQ(endsRest(R"({"rs": -2, "remainRestTime": 40})"), 1);
  EXPECT_GT(bandits_.getRemainRestTime(71), 30);
  EXPECT_GT(endsRest(R"({"rs": -2, "remainRestTime": 0})"), 1) << "not yet, by the server's clock";

  server_.answer(340000, "null");
  receive(340002, R"({"infos": [{"id": 71, "x": 12, "y": 20, "eventId": 2, "remainRestTime": 1}]})");
  passTime(2);
  EXPECT_TRUE(server_.wasSent(340000, R"({"id": 71})"));
  receive(340000, R"({"rs": 0, "banditInfo": {"id": 71, "x": 12, "y": 20, "eventId": 2, "remainRestTime": -1}})");
  takeSentCommands();
  passTime(8);
  EXPECT_FALSE(server_.wasSent(340000, "{}")) << "the answer has ended the wait";

  server_.answer(340000, R"({"rs": -1})");
  receive(340002, R"({"infos": [{"id": 71, "x": 12, "y": 20, "eventId": 2, "remainRestTime": 1}]})");
  passTime(8);
  EXPECT_THAT(takeSentCommands(), testing::Contains(340000).Times(1))
      << "a refusal ends the wait, too, though it names no camp";
}

TEST_F(BanditDungeonTest, aRefusedAttackTellsHowTheCampsAreNow) {
  logIn();
  receive(340002, R"({"infos": [{"id": 71, "x": 10, "y": 20, "eventId": 1}]})");
  auto refuse = [&](const char* camp) {
    server_.answer(340001, R"({"rs": -1})");
    server_.answer(340000, camp);
    bandits_.attack(71, {{1, 101, 60}}, false);
    passTime(0.5);
  };
  refuse(R"({"rs": -2, "remainRestTime": 40})");
  EXPECT_GT(bandits_.getRemainRestTime(71), 30);
  refuse(R"({"rs": -1})");
  EXPECT_FALSE(bandits_.getBanditDungeon(10, 20)) << "it is gone";
}

TEST_F(BanditDungeonTest, campsThatHaveGoneMeanwhileAreNotThereAfterALogin) {
  logIn();
  ASSERT_FALSE(bandits_.getAllBandData().empty());
  receive(LOGIN_SNAPSHOT, R"({"banditDungeonInfos": [{"id": 71, "x": 10, "y": 20, "eventId": 1}]})");
  EXPECT_EQ(bandits_.getAllBandData().size(), 1u);
}

TEST_F(BanditDungeonTest, theGuideIsLedToOneThatCanBeFought) {
  logIn();
  EXPECT_TRUE(bandits_.getOneBanditPosition()) << "the stand-in server has some near every city";
  receive(340002, R"({"infos": [{"id": 1, "x": 1, "y": 1, "eventId": 5, "remainRestTime": 60},
                                {"id": 2, "x": 1, "y": 2, "eventId": 0, "remainRestTime": 0},
                                {"id": 3, "x": 1, "y": 3, "eventId": 5, "remainRestTime": 0},
                                {"id": 4, "x": 1, "y": 4, "eventId": 7, "remainRestTime": 0}]})");
  EXPECT_EQ(bandits_.getOneBanditPosition(), (WorldTile{1, 3}));
  EXPECT_EQ(bandits_.getOneBanditPosition(10), (WorldTile{1, 4})) << "the task wants bandits of this level";
  EXPECT_EQ(bandits_.getOneBanditPosition(50), (WorldTile{1, 3})) << "there are none of this level, so any will do";
}

// The battle opens behind the answer: the victory over the last camp is proclaimed when it has closed. All of it counts
// as exploits, and for the plans of the central plains.
TEST_F(BanditDungeonTest, allCampsAreBeaten) {
  constexpr int rest = 100;  // seconds that the first camp rests
  const std::string proclamation(Modules::TellTheWorldModule.name);
  const std::string battle(Modules::BattleModule.name);
  auto& military = proxy<MapMilitaryProxy>();
  server_.play("veteran");
  logIn();
  int64_t gold = attribute(Power::POWER_gold);
  int boxes = military.getRewardNum();
  Team team;
  team.fill(Team::Best::FIGHT);
  passTime(rest);
  for (int camp : {2, 3, 1}) {
    EXPECT_FALSE(bandits_.getAllBandData().empty());
    bandits_.attack(camp, team.slots(), false);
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

  EXPECT_GT(military.getRewardNum(), boxes);
  for (int task : {1, 2}) {
    military.takeTask(task);
    passTime(0.2);
  }
  ASSERT_EQ(military.getPlainsChapterInfo().state, PlainsChapterInfo::READY);
  military.takeChapter(1);
  passTime(0.2);
  EXPECT_EQ(military.getPlainsChapterInfo().id, 2);
  EXPECT_EQ(attribute(Power::POWER_gold), gold + 10);
}

}  // namespace
