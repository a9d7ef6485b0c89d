// The world boss against the stand-in server, from his coming to his end.
#include "game/modules/war.h"
#include "game/proxy/army/team_proxy.h"
#include "game/proxy/city/city_test.h"
#include "game/proxy/war/battle_activity_proxy.h"
#include "game/proxy/war/battle_proxy.h"
#include "game/proxy/war/world_boss_proxy.h"
#include "game/receive.h"

namespace {

using enum WorldBossProxy::Command;

constexpr int kInfantryGrade5 = 105, kCavalryGrade5 = 205;
constexpr int kOtherBoss = 77;  // the id of another boss's activity

class WorldBossTest : public CityTest {
 protected:
  WorldBossTest() { server_.play("veteran"); }
  void SetUp() override {
    logIn();
    bossId_ = proxy<BattleActivityProxy>().getBattleActivityByType(ServerAction::WORLD_BOSS)->activityId;
    bosses_.askBoss(bossId_);
    passTime(0.2);
  }

  void awaitFight() { passTime(double(bosses_.getStartTime(bossId_)) + 2); }
  const WorldBossInfo& boss() const { return *bosses_.getBossInfoById(bossId_); }
  bool isActivityOpen() const {
    return proxy<BattleActivityProxy>().getBattleActivityByType(ServerAction::WORLD_BOSS)->state ==
           ServerActivityInfo::OPEN;
  }

  WorldBossProxy& bosses_ = proxy<WorldBossProxy>();
  const TeamSlots team_{{1, kInfantryGrade5, 900}, {2, kCavalryGrade5, 900}};
  int bossId_ = 0;  // that of his activity
};

TEST_F(WorldBossTest, aFightFromTheOpeningToTheRanking) {
  EXPECT_EQ(boss().state, WorldBossInfo::PREPARING);
  awaitFight();
  EXPECT_EQ(boss().state, WorldBossInfo::FIGHTING);
  EXPECT_GT(bosses_.getEndTime(bossId_), 300);

  bosses_.saveTeam(team_);
  passTime(0.2);
  EXPECT_EQ(proxy<TeamProxy>().getTeam(SavedTeam::WORLD_BOSS), team_);
  EXPECT_EQ(boss().teamIcon, kInfantryGrade5);

  proxy<BattleProxy>().startWorldBossAttack();
  bosses_.attack();
  passTime(0.2);
  EXPECT_FALSE(ui_->isModuleShow(Modules::BattleModule.name)) << "the player's army is on its way";
  proxy<BattleProxy>().getWorldBossBattle();
  ASSERT_TRUE(ui_->isModuleShow(Modules::BattleModule.name));
  EXPECT_GT(boss().myDamage, 0);
  EXPECT_EQ(proxy<BattleProxy>().getCurBattle()->damage, boss().myDamage);

  EXPECT_GT(bosses_.getColdDown(bossId_), 0);
  bosses_.cancelColdDown();
  passTime(0.2);
  EXPECT_EQ(bosses_.getColdDown(bossId_), 0);

  EventCounter hits(AppEvent::PROXY_WORLDBOSS_UPDATE_BOSSINFO);
  bosses_.watch(true);
  passTime(5);
  EXPECT_GE(hits.times, 4);
  EXPECT_LT(boss().nowHp, boss().totalHp);
  EXPECT_GT(boss().myRank, 0);

  EventCounter ranking(AppEvent::PROXY_WORLDBOSS_UPDATE_RANKVIEW);
  bosses_.askRanks();
  passTime(0.2);
  EXPECT_GT(ranking.last.ranks.size(), 5u);

  EventCounter ended(AppEvent::PROXY_WORLDBOSS_BOSS_DIED);
  for (int seconds = 0; seconds < 250 && ended.times == 0; ++seconds) passTime(1);
  EXPECT_TRUE(ended.last.isKill);
  EXPECT_EQ(boss().state, WorldBossInfo::OVER);
  EXPECT_EQ(boss().killerName.size(), 6u);
  EXPECT_FALSE(isActivityOpen());
  bosses_.askRanks();
  passTime(0.2);
  EXPECT_GT(ranking.last.ranks.front().damage, 100 * ranking.last.ranks.back().damage) << "places go by power";
  EXPECT_FALSE(proxy<TeamProxy>().isSaved(SavedTeam::WORLD_BOSS));
}

TEST_F(WorldBossTest, theFightBeginsForWhoComesInTheLastSecond) {
  awaitFight();
  receive(GET_BOSS, Json{{"activityId", bossId_}, {"state", int(WorldBossInfo::PREPARING)}});
  passTime(2);
  EXPECT_EQ(boss().state, WorldBossInfo::FIGHTING);
}

TEST_F(WorldBossTest, whatThePlayersTeamDoesByItselfIsCounted) {
  awaitFight();
  bosses_.saveTeam(team_);
  passTime(0.2);
  bosses_.watch(true);
  passTime(0.2);

  bosses_.setAutoBattle(true);
  passTime(40);
  const int64_t counted = boss().myDamage;
  EXPECT_GT(counted, 0);
  EXPECT_EQ(bosses_.getColdDown(bossId_), 0) << "automatic attacks show the player no pause";
  bosses_.setAutoBattle(false);
  passTime(0.5);
  EXPECT_EQ(boss().myDamage, counted) << "as the server has it";
  EXPECT_GT(bosses_.getColdDown(bossId_), 0);

  constexpr int takeAll = -1'000'000;
  constexpr int searchToken = 4014;  // what a fight brings
  server_.give(
      {{GamePowerConfig::Soldier, kInfantryGrade5, takeAll}, {GamePowerConfig::Soldier, kCavalryGrade5, takeAll}});
  passTime(0.2);
  const int tokensBefore = bag_.getItemNumByType(searchToken);
  bosses_.setAutoBattle(true);
  passTime(40);
  EXPECT_EQ(bag_.getItemNumByType(searchToken), tokensBefore) << "nobody was there to fight";
}

TEST_F(WorldBossTest, inspiresAreBoughtOneByOne) {
  constexpr int moreCriticals = 2, moreDamage = 3;  // rows of InspireConfig
  EXPECT_TRUE(bosses_.buyInspire(moreCriticals));
  EXPECT_FALSE(bosses_.buyInspire(moreDamage)) << "a second tap, while the first has no answer";
  passTime(0.2);
  EXPECT_EQ(bosses_.getInspireLevelByType(bossId_, moreCriticals), 1);

  server_.answer(BUY_INSPIRE, R"({"rs": -4})");
  EXPECT_TRUE(bosses_.buyInspire(moreDamage));
  passTime(0.2);
  EXPECT_EQ(bosses_.getInspireLevelByType(bossId_, moreDamage), 0);
}

TEST_F(WorldBossTest, eachBossHasHisOwnTimes) {
  auto receiveBoss = [](int id, int state, int secondsToStart, int secondsOfPause) {
    receive(GET_BOSS, Json{{"rs", 0},
                           {"activityId", id},
                           {"state", state},
                           {"readTime", secondsToStart},
                           {"coldDownTime", secondsOfPause},
                           {"endActivityTime", 400}});
  };
  receiveBoss(kOtherBoss, WorldBossInfo::OVER, 9, 30);
  EXPECT_EQ(bosses_.getStartTime(kOtherBoss), 0) << "this boss is gone";
  EXPECT_EQ(bosses_.getColdDown(kOtherBoss), 30);

  receiveBoss(bossId_, WorldBossInfo::FIGHTING, 0, 30);
  receiveBoss(bossId_, WorldBossInfo::FIGHTING, 0, 0);
  EXPECT_EQ(bosses_.getColdDown(bossId_), 30) << "the pause runs on";
  receive(ATTACK, Json{{"rs", 0}, {"activityId", bossId_}, {"state", int(WorldBossInfo::FIGHTING)}});
  EXPECT_EQ(bosses_.getColdDown(bossId_), 0);

  receiveBoss(bossId_, WorldBossInfo::PREPARING, 3, 0);
  receiveBoss(kOtherBoss, WorldBossInfo::PREPARING, 3, 0);
  passTime(5);
  EXPECT_EQ(bosses_.getStateById(bossId_), WorldBossInfo::FIGHTING);
  EXPECT_EQ(bosses_.getStateById(kOtherBoss), WorldBossInfo::FIGHTING) << "though the server hasn't told when it ends";

  receive(GET_BOSS, R"({"rs": 0, "activityId": 77, "state": 2, "endTime": 3, "endActivityTime": 400})");
  passTime(5);
  EXPECT_EQ(bosses_.getStateById(kOtherBoss), WorldBossInfo::OVER)
      << "nothing is sold, though the news of his end is late";
}

TEST_F(WorldBossTest, theEndOfABossClosesOnlyHisActivity) {
  receive(BattleActivityProxy::ACTIVITIES_CHANGED, R"({"infos": [{"activityId": 77, "type": 206, "state": 1}]})");
  receive(BOSS_GONE, R"({"isKill": 0, "killerName": ["关羽"]})");
  EXPECT_FALSE(isActivityOpen());
  EXPECT_EQ(proxy<BattleActivityProxy>().getActivityInfo().at(77).state, ServerActivityInfo::OPEN);
  EXPECT_EQ(boss().killerName, std::vector<std::string>{"关羽"});
}

}  // namespace
