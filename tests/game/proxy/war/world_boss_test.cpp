// The world boss against the stand-in server, from his coming to his end.
#include "game/modules/war.h"
#include "game/proxy/army/team_proxy.h"
#include "game/proxy/city/city_test.h"
#include "game/proxy/war/battle_activity_proxy.h"
#include "game/proxy/war/battle_proxy.h"
#include "game/proxy/war/world_boss_proxy.h"
#include "game/receive.h"

namespace {

class WorldBossTest : public CityTest {
 protected:
  WorldBossTest() { server_.play("veteran"); }
  void SetUp() override {
    logIn();
    id_ = proxy<BattleActivityProxy>().getBattleActivityByType(ServerAction::WORLD_BOSS)->activityId;
    bosses_.askBoss(id_);
    passTime(0.2);
  }
  const WorldBossInfo& boss() const { return *bosses_.getBossInfoById(id_); }
  bool isOpen() const {
    return proxy<BattleActivityProxy>().getBattleActivityByType(ServerAction::WORLD_BOSS)->state ==
           ServerActivityInfo::OPEN;
  }

  WorldBossProxy& bosses_ = proxy<WorldBossProxy>();
  const TeamSlots team_{{1, 105, 900}, {2, 205, 900}};
  int id_ = 0;
};

TEST_F(WorldBossTest, aFightFromTheOpeningToTheRanking) {
  EXPECT_EQ(boss().state, WorldBossInfo::PREPARING);
  passTime(double(bosses_.getStartTime(id_)) + 2);
  EXPECT_EQ(boss().state, WorldBossInfo::FIGHTING);
  EXPECT_GT(bosses_.getEndTime(id_), 300);

  bosses_.saveTeam(team_);
  passTime(0.2);
  EXPECT_EQ(proxy<TeamProxy>().getTeam(SavedTeam::WORLD_BOSS), team_);
  EXPECT_EQ(boss().teamIcon, 105);
  proxy<BattleProxy>().startWorldBossAttack();
  bosses_.attack();
  passTime(0.2);
  EXPECT_FALSE(ui_->isModuleShow(Modules::BattleModule.name)) << "his army is on its way";
  proxy<BattleProxy>().getWorldBossBattle();
  ASSERT_TRUE(ui_->isModuleShow(Modules::BattleModule.name));
  EXPECT_GT(boss().myDamage, 0);
  EXPECT_EQ(proxy<BattleProxy>().getCurBattle()->damage, boss().myDamage);
  EXPECT_GT(bosses_.getColdDown(id_), 0);
  bosses_.cancelColdDown();
  passTime(0.2);
  EXPECT_EQ(bosses_.getColdDown(id_), 0);

  EventCounter hits(AppEvent::PROXY_WORLDBOSS_UPDATE_BOSSINFO);
  bosses_.watch(true);
  passTime(5);
  EXPECT_GE(hits.times, 4);
  EXPECT_LT(boss().nowHp, boss().totalHp);
  EXPECT_GT(boss().myRank, 0);
  EventCounter ranks(AppEvent::PROXY_WORLDBOSS_UPDATE_RANKVIEW);
  bosses_.askRanks();
  passTime(0.2);
  EXPECT_GT(ranks.last.ranks.size(), 5u);

  EventCounter ended(AppEvent::PROXY_WORLDBOSS_BOSS_DIED);
  for (int i = 0; i < 250 && ended.times == 0; ++i) passTime(1);
  EXPECT_TRUE(ended.last.isKill);
  EXPECT_EQ(boss().state, WorldBossInfo::OVER);
  EXPECT_EQ(boss().killerName.size(), 6u);
  EXPECT_FALSE(isOpen());
  bosses_.askRanks();
  passTime(0.2);
  EXPECT_GT(ranks.last.ranks.front().damage, 100 * ranks.last.ranks.back().damage) << "places go by power";
  EXPECT_FALSE(proxy<TeamProxy>().isSaved(SavedTeam::WORLD_BOSS));
}

TEST_F(WorldBossTest, theFightBeginsForWhoComesInTheLastSecond) {
  passTime(double(bosses_.getStartTime(id_)) + 2);
  receive(320000, Json{{"activityId", id_}, {"state", int(WorldBossInfo::PREPARING)}}.dump());
  passTime(2);
  EXPECT_EQ(boss().state, WorldBossInfo::FIGHTING);
}

TEST_F(WorldBossTest, whatHisTeamDoesByItselfIsCounted) {
  passTime(double(bosses_.getStartTime(id_)) + 2);
  bosses_.saveTeam(team_);
  passTime(0.2);
  bosses_.watch(true);
  passTime(0.2);
  bosses_.setAutoBattle(true);
  passTime(40);
  int64_t counted = boss().myDamage;
  EXPECT_GT(counted, 0);
  EXPECT_EQ(bosses_.getColdDown(id_), 0) << "automatic attacks show the player no pause";
  bosses_.setAutoBattle(false);
  passTime(0.5);
  EXPECT_EQ(boss().myDamage, counted) << "as the server has it";
  EXPECT_GT(bosses_.getColdDown(id_), 0);

  constexpr int all = -1'000'000;
  constexpr int prize = 4014;
  server_.give({{GamePowerConfig::Soldier, 105, all}, {GamePowerConfig::Soldier, 205, all}});
  passTime(0.2);
  const int before = proxy<ItemProxy>().getItemNumByType(prize);
  bosses_.setAutoBattle(true);
  passTime(40);
  EXPECT_EQ(proxy<ItemProxy>().getItemNumByType(prize), before) << "nobody was there to fight";
}

TEST_F(WorldBossTest, inspiresAreBoughtOneByOne) {
  EXPECT_TRUE(bosses_.buyInspire(2));
  EXPECT_FALSE(bosses_.buyInspire(3)) << "a second tap, while the first has no answer";
  passTime(0.2);
  EXPECT_EQ(bosses_.getInspireLevelByType(id_, 2), 1);
  server_.answer(320002, R"({"rs": -4})");
  EXPECT_TRUE(bosses_.buyInspire(3));
  passTime(0.2);
  EXPECT_EQ(bosses_.getInspireLevelByType(id_, 3), 0);
}

TEST_F(WorldBossTest, restsAndTimes) {
  auto tell = [](int activity, int state, int starts, int rests) {
    receive(320000, fmt::format(R"({{"rs": 0, "activityId": {}, "state": {}, "readTime": {}, "coldDownTime": {},
                                     "endActivityTime": 400}})",
                                activity, state, starts, rests));
  };
  tell(77, 0, 9, 30);
  EXPECT_EQ(bosses_.getStartTime(77), 0) << "this boss is gone";
  EXPECT_EQ(bosses_.getColdDown(77), 30);
  tell(id_, 2, 0, 30);
  tell(id_, 2, 0, 0);
  EXPECT_EQ(bosses_.getColdDown(id_), 30) << "the pause runs on";
  receive(320001, fmt::format(R"({{"rs": 0, "activityId": {}, "state": 2}})", id_));
  EXPECT_EQ(bosses_.getColdDown(id_), 0);
  tell(id_, 1, 3, 0);
  tell(77, 1, 3, 0);
  passTime(5);
  EXPECT_EQ(bosses_.getStateById(id_), WorldBossInfo::FIGHTING);
  EXPECT_EQ(bosses_.getStateById(77), WorldBossInfo::FIGHTING) << "though the server hasn't told when it ends";
  receive(320000, R"({"rs": 0, "activityId": 77, "state": 2, "endTime": 3, "endActivityTime": 400})");
  passTime(5);
  EXPECT_EQ(bosses_.getStateById(77), WorldBossInfo::OVER) << "nothing is sold, though the news of his end is late";
}

TEST_F(WorldBossTest, hisEndClosesHisOwnActivity) {
  receive(310000, R"({"infos": [{"activityId": 77, "type": 206, "state": 1}]})");
  receive(320005, R"({"isKill": 0, "killerName": ["关羽"]})");
  EXPECT_FALSE(isOpen());
  EXPECT_EQ(proxy<BattleActivityProxy>().getActivityInfo().at(77).state, ServerActivityInfo::OPEN);
  EXPECT_EQ(boss().killerName, std::vector<std::string>{"关羽"});
}

}  // namespace
