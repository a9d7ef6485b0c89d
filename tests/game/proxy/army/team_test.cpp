#include "game/proxy/army/team.h"
#include "framework/config_data_manager.h"
#include "game/proxy/army/army_test.h"
#include "server/fight.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

class TeamTest : public ArmyTest {};

TEST_F(TeamTest, fillsThePostsWithTheBestStacks) {
  logInWith({{101, 1250}, {104, 30}});
  Team team;
  team.fill(Team::Best::LOAD);  // 陌刀兵 carry 16000, 刀兵 350 each
  EXPECT_THAT(menByPost(team.slots()), ElementsAre(Pair(1, Pair(104, 30)), Pair(2, Pair(101, 500)),
                                                   Pair(3, Pair(101, 500)), Pair(4, Pair(101, 250))));
  team.fill(Team::Best::FIGHT);
  EXPECT_THAT(menByPost(team.slots()), ElementsAre(Pair(1, Pair(101, 500)), Pair(2, Pair(101, 500)),
                                                   Pair(3, Pair(104, 30)), Pair(4, Pair(101, 250))));
  EXPECT_EQ(team.sums().men, 1280);
  EXPECT_EQ(team.sums().maxMen, 5 * 500);
  EXPECT_EQ(team.sums().food, 1250 + 30 * 50);

  logInWith({{101, 600}}, R"("heroInfo": [{"heroDbId": 1, "heroId": 19, "heroLv": 9, "heroPosition": 2, "num": 1}])");
  team.fill(Team::Best::FIGHT);
  EXPECT_THAT(menByPost(team.slots()), ElementsAre(Pair(1, Pair(101, 100)), Pair(2, Pair(101, 500))))
      << "the hero's post is filled first";

  logInWith({{101, 1'000'000}}, R"("buildingInfos": [{"buildingType": 1, "index": 1, "level": 2}])");
  team.fill(Team::Best::FIGHT);
  EXPECT_THAT(menByPost(team.slots()), ElementsAre(Pair(1, Pair(101, 500)), Pair(2, Pair(101, 500))));
  EXPECT_EQ(power_.isTroopsOpen(3).needs, "官邸5");

  logInWith({{101, 100}}, {}, 0);  // without command no post holds anybody
  team.fill(Team::Best::FIGHT);
  EXPECT_TRUE(team.isEmpty());
}

// The automatic teams are worked out once. They must not outlive what they were made of.
TEST_F(TeamTest, theBestTeamFollowsEveryChange) {
  logInWith({{101, 100}}, std::string(adviser));
  Team team;
  auto best = [&] {
    team.fill(Team::Best::FIGHT);
    return menByPost(team.slots());
  };
  EXPECT_THAT(best(), ElementsAre(Pair(1, Pair(101, 100))));
  soldiers_.updateSoldiersList({{101, 600}});
  EXPECT_THAT(best(), ElementsAre(Pair(1, Pair(101, 540)), Pair(2, Pair(101, 60))));
  EXPECT_THAT(menByPost(power_.getMaxFight({})), ElementsAre(Pair(1, Pair(101, 500)), Pair(2, Pair(101, 100))));
  role_.onTriggerNet20002Resp({{{Power::POWER_command, 560}}});
  EXPECT_THAT(best(), ElementsAre(Pair(1, Pair(101, 600))));
  proxy<ConsigliereProxy>().onNewInfoResp({{adviserId, 517, 0, 3}});  // the adviser has been given an office
  EXPECT_THAT(best(), ElementsAre(Pair(1, Pair(101, 560)), Pair(2, Pair(101, 40))));
  EXPECT_TRUE(team.adviser().isZero());
  logInWith({{201, 5}});  // another player
  EXPECT_THAT(best(), ElementsAre(Pair(1, Pair(201, 5))));
}

TEST_F(TeamTest, anAdviserCallsUpMenAndSendsThemHome) {
  logInWith({{101, 570}, {201, 900}}, std::string(adviser));
  Team team({{1, 101, 500}, {2, 201, 250}, {3, 101, 20}});
  team.changeAdviser(adviserId);
  EXPECT_THAT(menByPost(team.slots()),
              ElementsAre(Pair(1, Pair(101, 540)), Pair(2, Pair(201, 290)), Pair(3, Pair(101, 30))));
  EXPECT_EQ(adviserOf(team.slots())->typeid_, 517);
  EXPECT_EQ(team.sums().firstAttack, 39);
  team.changeAdviser(adviserId);  // the adviser is chosen again
  EXPECT_EQ(team.at(1).num, 540);
  team.update(team.slots());  // as when soldiers of another post have left
  team.changeAdviser({});
  EXPECT_THAT(menByPost(team.slots()),
              ElementsAre(Pair(1, Pair(101, 500)), Pair(2, Pair(201, 250)), Pair(3, Pair(101, 1))));
  EXPECT_FALSE(adviserOf(team.slots()));

  team.changeAdviser(adviserId);
  team.set({{1, 101, 30}, *adviserOf(team.slots())});  // another team, which he led before: nobody was called up for it
  team.changeAdviser({});
  EXPECT_EQ(team.at(1).num, 30);

  team.changeAdviser(adviserId);
  team.set({{1, 101, 500}});
  team.changeAdviser(adviserId);
  EXPECT_EQ(team.at(1).num, 540);
}

TEST_F(TeamTest, swapsPostsAndCountsWhoIsFree) {
  logInWith({{101, 600}, {201, 50}, {103, 10}});
  Team team({{1, 101, 500}, {2, 201, 50}});
  team.swap(1, 4);
  EXPECT_THAT(menByPost(team.slots()), ElementsAre(Pair(2, Pair(201, 50)), Pair(4, Pair(101, 500))));
  team.swap(2, 4);  // both are taken
  EXPECT_THAT(menByPost(team.slots()), ElementsAre(Pair(2, Pair(101, 500)), Pair(4, Pair(201, 50))));
  auto free = soldiers_.onShowEveryPosCount(team.slots());
  ASSERT_EQ(free.size(), 2);
  EXPECT_EQ(free[0].typeid_, 103);  // higher kinds first
  EXPECT_EQ(free[1].num, 100);
  EXPECT_THAT(soldiers_.onShowEveryPosCount({{1, 101, 600}, {2, 201, 50}, {3, 103, 10}}), IsEmpty());
  EXPECT_EQ(ui_->messages.back(), TextWords::get(710));
  logInWith({});
  EXPECT_THAT(soldiers_.onShowEveryPosCount({}), IsEmpty());
  EXPECT_EQ(ui_->messages.back(), TextWords::get(7079));  // to the barracks
}

TEST_F(TeamTest, whereHeroesStayAwayPostsHoldLess) {
  logInWith({{101, 1000}}, R"("heroInfo": [{"heroDbId": 1, "heroId": 1, "heroLv": 1, "heroPosition": 2, "num": 1}])");
  Team team;
  team.withoutHeroes = true;
  int cap = team.cap();
  EXPECT_LT(cap, 500);
  team.set({{1, 101, 500}, {2, 101, 20}});  // the team as it fought elsewhere
  EXPECT_THAT(menByPost(team.slots()), ElementsAre(Pair(1, Pair(101, cap)), Pair(2, Pair(101, 20))));
}

// Worked out by hand for the simplest kinds: 刀兵 have 300 life and 24 attack, 骑兵 240 and 32.
TEST_F(TeamTest, estimatesTheFightingPower) {
  logInWith({{101, 10}, {201, 10}});
  EXPECT_NEAR(power_.getOneSoldierFightById(101), 24 * 0.5 * 2.4 + 300 * 0.1, 1e-6);
  EXPECT_NEAR(power_.getOneSoldierFightById(201), 32 * 0.5 + 240 * 0.1, 1e-6);
  EXPECT_NEAR(power_.getPosAllFight({1, 101, 10}, {}), 0.7 * 10 * 58.8, 1e-6);

  role_.onTriggerNet20002Resp(
      {{{Power::POWER_hpMaxRate, 1000}, {Power::POWER_infantryHpMax, 500}, {Power::POWER_load, 50}}});
  SoldierPowerList infantry = power_.getPowerListValue(101);
  EXPECT_EQ(infantry[Power::POWER_hp], 375);  // the general rate counts twice
  EXPECT_EQ(infantry[Power::POWER_load], 400);
  EXPECT_EQ(power_.getPowerListValue(201)[Power::POWER_hp], 288);
  EXPECT_EQ(power_.getOneSoldierFightById(999), 0);
}

// What a sortie tells of the enemy has to be comparable with what it tells of the player's team.
TEST_F(TeamTest, enemiesAreAsStrongAsTheyLook) {
  logInWith({});
  for (Row group : ConfigDataManager::table(ConfigData::MonsterGroupConfig)) {
    double fight = 0;
    bool hasBeasts = false;
    for (int post = 1; post <= Team::POSTS; ++post) {
      const auto& cell = group.cells<int>("position" + std::to_string(post));
      if (cell.size() != 2) continue;
      int kind = ConfigDataManager::find(ConfigData::MonsterConfig, cell[0]).num("model");
      fight += power_.getPosAllFight({post, kind, cell[1]}, {});
      hasBeasts = hasBeasts || !ConfigDataManager::find(ConfigData::ArmKindsConfig, kind);
    }
    if (!hasBeasts) {
      EXPECT_NEAR(group.num("force"), fight, 1 + fight / 1000) << group.num("ID");
    }
  }
}

class SavedTeamTest : public ArmyTest {};

TEST_F(SavedTeamTest, offersWhoIsThere) {
  logInWith({{101, 1000}}, R"("info": [{"type": 2, "members": [{"post": 1, "typeid": 101, "num": 400},
                                                          {"post": 2, "typeid": 101, "num": 700}]}])");
  auto defence = [&] { return menByPost(teams_.getTeam(SavedTeam::DEFENCE)); };
  EXPECT_THAT(defence(), ElementsAre(Pair(1, Pair(101, 400)), Pair(2, Pair(101, 500))));
  soldiers_.updateSoldiersList({{101, 450}});
  EXPECT_THAT(defence(), ElementsAre(Pair(1, Pair(101, 400)), Pair(2, Pair(101, 50))));
  soldiers_.updateSoldiersList({{101, 0}});
  EXPECT_THAT(defence(), IsEmpty());
  soldiers_.updateSoldiersList({{101, 1000}});  // the soldiers are healed: their places were kept
  EXPECT_EQ(defence().size(), 2);
  EXPECT_THAT(teams_.getTeam(SavedTeam::ARENA), IsEmpty());
}

TEST_F(SavedTeamTest, anAdviserLeadsWhileHeIsFree) {
  logInWith({{101, 1000}}, R"("adviserinfos": [{"id": "7", "typeId": 517}, {"id": "8", "typeId": 517}],
    "teamInfo": [{"type": 3, "name": "主力", "members": [{"post": 9, "typeid": 517, "num": 1, "adviserId": "7"},
                                                        {"post": 1, "typeid": 101, "num": 700}]}])");
  auto& advisers = proxy<ConsigliereProxy>();
  auto leader = [&] {
    TeamSlots team = teams_.getPreset(3);
    const TeamSlot* one = adviserOf(team);
    return std::pair(one ? one->adviserId.value : 0, team.front().num);
  };
  EXPECT_EQ(leader(), std::pair(uint64_t(7), 540));
  advisers.onNewInfoResp({{adviserId, 517, 0, 2}});
  EXPECT_EQ(leader(), std::pair(uint64_t(0), 500)) << "the player chose him and no other";
  teams_.onFightUpdatePveTeam(1, teams_.getTeamDataMap().at(3).members_);
  auto last = [&] {
    TeamSlots team = teams_.getPveTeamInfo();
    const TeamSlot* one = adviserOf(team);
    return one ? one->adviserId.value : 0;
  };
  EXPECT_EQ(last(), 8) << "another one of his kind";
  advisers.onNewInfoResp({{Id{8}, 0}});
  EXPECT_EQ(last(), 0);
}

TEST_F(SavedTeamTest, remembersTheLastCampaignAndTheLordsCity) {
  logInWith({{101, 1000}});
  teams_.onFightUpdatePveTeam(1, {{2, 101, 30}});
  teams_.onFightUpdatePveTeam(3, {{2, 101, 40}});  // the arena keeps a team of its own
  EXPECT_THAT(menByPost(teams_.getPveTeamInfo()), ElementsAre(Pair(2, Pair(101, 30))));
  TeamSlots lord{{1, 101, 9}, {TeamSlot::ADVISER, 517, 1, Id{~uint64_t(0) - 5}, 2}};
  teams_.setLordCityAttackTeam(lord);
  EXPECT_EQ(teams_.getLordCityAttackTeam(), lord);
  teams_.resetLordCityAttackTeam();
  EXPECT_THAT(teams_.getLordCityAttackTeam(), IsEmpty());
}

TEST_F(SavedTeamTest, aTeamIsSavedThoughTheAnswerDoesNotRepeatIt) {
  connect();
  logInWith({{101, 1000}});
  teams_.saveTeam(SavedTeam::ARENA, {{1, 101, 5}}, 100);
  receive(70001, R"({"rs": 0})");
  EXPECT_TRUE(teams_.hasMen(SavedTeam::ARENA));
}

TEST_F(SavedTeamTest, presetsAreSavedAndRenamed) {
  connect();
  logInWith({{101, 1000}});
  teams_.savePreset({2, "奇兵", {{1, 101, 5}}});
  receive(70002,
          R"({"rs": 0, "info": {"type": 2, "name": "奇兵", "members": [{"post": 1, "typeid": 101, "num": 5}]}})");
  EXPECT_EQ(teams_.getPreset(2).size(), 1);
  teams_.savePreset({3, "伏兵", {{1, 101, 5}}});
  receive(70002, R"({"rs": 0})");
  EXPECT_EQ(teams_.getPreset(3).size(), 1);
  teams_.savePreset({1, "正兵", {{1, 101, 5}}});
  receive(70002, R"({"rs": 0, "info": {"name": "正兵", "members": [{"post": 1, "typeid": 101, "num": 5}]}})");
  EXPECT_EQ(teams_.getPreset(1).size(), 1) << "whatever number the answer gives it";
  teams_.renamePreset(2, "疑兵");
  receive(70003, R"({"rs": -1})");
  EXPECT_EQ(teams_.getTeamDataMap().at(2).name, "奇兵");
  teams_.renamePreset(2, "疑兵");
  receive(70003, R"({"rs": 0})");
  EXPECT_EQ(teams_.getTeamDataMap().at(2).name, "疑兵");
}

// Screens compare the role's fighting power, which the server tells, with what a team is worth by our own estimate.
class StrongestTeamTest : public ArmyTest, public testing::WithParamInterface<const char*> {};

TEST_P(StrongestTeamTest, isWhatTheServerTakesForTheRolesPower) {
  server_.play(GetParam());
  logIn();
  auto strongest = [] {
    Team team;
    team.fill(Team::Best::FIGHT);
    return team.sums().fight;
  };
  double before = strongest();
  EXPECT_NEAR(double(attribute(Power::POWER_highestCapacity)), before, 1);
  server_.give({{GamePowerConfig::Soldier, 106, 20'000}, {GamePowerConfig::Resource, Power::POWER_command, 20}});
  passTime(0.5);
  EXPECT_GT(strongest(), before);
  EXPECT_NEAR(double(attribute(Power::POWER_highestCapacity)), strongest(), 1);
  double highest = strongest();
  server_.give({{GamePowerConfig::Soldier, 106, -20'000}});
  passTime(0.5);
  EXPECT_NEAR(double(attribute(Power::POWER_highestCapacity)), highest, 1);  // the highest power that he ever had
}

TEST_P(StrongestTeamTest, fightsAsItLooks) {
  server_.play(GetParam());
  logIn();
  Team team;
  team.fill(Team::Best::FIGHT);
  Json infos = Json::array();
  for (const TeamSlot& slot : team.slots())
    infos.push_back({{"post", slot.post}, {"typeid", slot.typeid_}, {"num", slot.num}, {"adviserLv", slot.adviserLv}});
  World world(GetParam());
  EXPECT_NEAR(double(powerOf(playersArmy(world, infos))) / team.sums().fight, 1, 0.001);
}

INSTANTIATE_TEST_SUITE_P(Accounts, StrongestTeamTest, testing::Values("player", "veteran"));

}  // namespace
