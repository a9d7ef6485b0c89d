// Teams: who fills their posts, what an adviser changes, how strong they are, and what is remembered of them.
#include "game/proxy/army/team.h"
#include "framework/config_data_manager.h"
#include "game/battle_type.h"
#include "game/proxy/army/army_test.h"
#include "server/fight.h"

namespace {

using testing::IsEmpty;

using enum TeamProxy::Command;

// Kinds of soldiers. Those without a grade are the weakest of their arm.
constexpr int kInfantry = 101, kInfantryGrade3 = 103, kInfantryGrade4 = 104, kInfantryGrade6 = 106;
constexpr int kCavalry = 201;
constexpr int kZhugeLiang = 517;  // a kind of adviser
constexpr Id kNobody{};

using Men = std::map<int, std::pair<int, int>>;  // the kind and the number of the soldiers at each post

class TeamTest : public ArmyTest {};

TEST_F(TeamTest, theBestSoldiersFillThePosts) {
  logInWith({{kInfantry, 1250}, {kInfantryGrade4, 30}});
  Team team;
  team.fill(Team::Best::LOAD);  // the better ones carry 16000 each, the others 350
  EXPECT_EQ(menByPost(team.slots()),
            (Men{{1, {kInfantryGrade4, 30}}, {2, {kInfantry, 500}}, {3, {kInfantry, 500}}, {4, {kInfantry, 250}}}));

  team.fill(Team::Best::FIGHT);
  EXPECT_EQ(menByPost(team.slots()),
            (Men{{1, {kInfantry, 500}}, {2, {kInfantry, 500}}, {3, {kInfantryGrade4, 30}}, {4, {kInfantry, 250}}}));
  EXPECT_EQ(team.sums().men, 1280);
  EXPECT_EQ(team.sums().maxMen, 5 * 500);
  EXPECT_EQ(team.sums().food, 1250 + 30 * 50);

  logInWith({{kInfantry, 600}},
            R"("heroInfo": [{"heroDbId": 1, "heroId": 19, "heroLv": 9, "heroPosition": 2, "num": 1}])");
  team.fill(Team::Best::FIGHT);
  EXPECT_EQ(menByPost(team.slots()), (Men{{1, {kInfantry, 100}}, {2, {kInfantry, 500}}}))
      << "the hero's post is filled first";

  logInWith({{kInfantry, 1'000'000}}, R"("buildingInfos": [{"buildingType": 1, "index": 1, "level": 2}])");
  team.fill(Team::Best::FIGHT);
  EXPECT_EQ(menByPost(team.slots()), (Men{{1, {kInfantry, 500}}, {2, {kInfantry, 500}}}))
      << "at level 2 the residence opens no more posts";
  EXPECT_EQ(power_.isTroopsOpen(3).needs, "官邸5");

  constexpr int noCommand = 0;
  logInWith({{kInfantry, 100}}, {}, noCommand);
  team.fill(Team::Best::FIGHT);
  EXPECT_TRUE(team.isEmpty()) << "without command no post holds anybody";
}

// The automatic teams are worked out once. They must not outlive what they were made of.
TEST_F(TeamTest, theBestTeamFollowsEveryChange) {
  logInWith({{kInfantry, 100}}, std::string(adviser));
  Team team;
  auto fillAndListMen = [&team] {
    team.fill(Team::Best::FIGHT);
    return menByPost(team.slots());
  };
  EXPECT_EQ(fillAndListMen(), (Men{{1, {kInfantry, 100}}}));

  soldiers_.updateSoldiersList({{kInfantry, 600}});
  EXPECT_EQ(fillAndListMen(), (Men{{1, {kInfantry, 540}}, {2, {kInfantry, 60}}}));
  EXPECT_EQ(menByPost(power_.getMaxFight(kNobody)), (Men{{1, {kInfantry, 500}}, {2, {kInfantry, 100}}}));

  changeAttributes({{Power::POWER_command, 560}});
  EXPECT_EQ(fillAndListMen(), (Men{{1, {kInfantry, 600}}}));

  constexpr int office = 3;
  proxy<ConsigliereProxy>().onNewInfoResp({{adviserId, kZhugeLiang, 0, office}});
  EXPECT_EQ(fillAndListMen(), (Men{{1, {kInfantry, 560}}, {2, {kInfantry, 40}}}));
  EXPECT_TRUE(team.adviser().isZero());

  logInWith({{kCavalry, 5}});  // another player
  EXPECT_EQ(fillAndListMen(), (Men{{1, {kCavalry, 5}}}));
}

TEST_F(TeamTest, anAdviserCallsUpMenWhoGoHomeWithHim) {
  logInWith({{kInfantry, 570}, {kCavalry, 900}}, std::string(adviser));
  Team team({{1, kInfantry, 500}, {2, kCavalry, 250}, {3, kInfantry, 20}});

  team.changeAdviser(adviserId);
  EXPECT_EQ(menByPost(team.slots()), (Men{{1, {kInfantry, 540}}, {2, {kCavalry, 290}}, {3, {kInfantry, 30}}}));
  EXPECT_EQ(adviserOf(team.slots())->typeid_, kZhugeLiang);
  EXPECT_EQ(team.sums().firstAttack, 39);
  team.changeAdviser(adviserId);
  EXPECT_EQ(team.at(1).num, 540) << "choosing him again calls up nobody";

  team.update(team.slots());  // as after soldiers have left the team
  team.changeAdviser(kNobody);
  EXPECT_EQ(menByPost(team.slots()), (Men{{1, {kInfantry, 500}}, {2, {kCavalry, 250}}, {3, {kInfantry, 1}}}));
  EXPECT_FALSE(adviserOf(team.slots()));

  team.changeAdviser(adviserId);
  team.set({{1, kInfantry, 30}, *adviserOf(team.slots())});
  team.changeAdviser(kNobody);
  EXPECT_EQ(team.at(1).num, 30) << "he has led this other team before, and nobody was called up for it";

  team.changeAdviser(adviserId);
  team.set({{1, kInfantry, 500}});
  team.changeAdviser(adviserId);
  EXPECT_EQ(team.at(1).num, 540) << "this team had no adviser";
}

TEST_F(TeamTest, swappedPostsExchangeTheirSoldiers) {
  logInWith({{kInfantry, 600}, {kCavalry, 50}, {kInfantryGrade3, 10}});
  Team team({{1, kInfantry, 500}, {2, kCavalry, 50}});
  team.swap(1, 4);
  EXPECT_EQ(menByPost(team.slots()), (Men{{2, {kCavalry, 50}}, {4, {kInfantry, 500}}}));
  team.swap(2, 4);
  EXPECT_EQ(menByPost(team.slots()), (Men{{2, {kInfantry, 500}}, {4, {kCavalry, 50}}}));

  auto free = soldiers_.onShowEveryPosCount(team.slots());
  ASSERT_EQ(free.size(), 2);
  EXPECT_EQ(free[0].typeid_, kInfantryGrade3) << "higher grades come first";
  EXPECT_EQ(free[1].num, 100);

  const TeamSlots everybody{{1, kInfantry, 600}, {2, kCavalry, 50}, {3, kInfantryGrade3, 10}};
  EXPECT_THAT(soldiers_.onShowEveryPosCount(everybody), IsEmpty());
  EXPECT_EQ(ui_->messages.back(), TextWords::get(710));  // 没有空闲的士兵

  logInWith({});
  EXPECT_THAT(soldiers_.onShowEveryPosCount({}), IsEmpty());
  EXPECT_EQ(ui_->messages.back(), TextWords::get(7079));  // 城中没有士兵，可到兵营训练
}

TEST_F(TeamTest, whereHeroesStayAwayPostsHoldLess) {
  logInWith({{kInfantry, 1000}},
            R"("heroInfo": [{"heroDbId": 1, "heroId": 1, "heroLv": 1, "heroPosition": 2, "num": 1}])");
  Team team;
  team.withoutHeroes = true;
  const int cap = team.cap();
  EXPECT_LT(cap, 500);

  const TeamSlots asItFoughtElsewhere{{1, kInfantry, 500}, {2, kInfantry, 20}};
  team.set(asItFoughtElsewhere);
  EXPECT_EQ(menByPost(team.slots()), (Men{{1, {kInfantry, cap}}, {2, {kInfantry, 20}}}));
}

// Worked out by hand for the simplest kinds: infantry have 300 life and 24 attack, cavalry 240 and 32.
TEST_F(TeamTest, fightingPowerFollowsLifeAndAttack) {
  constexpr int unknown = 999;
  logInWith({{kInfantry, 10}, {kCavalry, 10}});
  EXPECT_NEAR(power_.getOneSoldierFightById(kInfantry), 24 * 0.5 * 2.4 + 300 * 0.1, 1e-6);
  EXPECT_NEAR(power_.getOneSoldierFightById(kCavalry), 32 * 0.5 + 240 * 0.1, 1e-6);
  EXPECT_NEAR(power_.getPosAllFight({1, kInfantry, 10}, {}), 0.7 * 10 * 58.8, 1e-6);

  changeAttributes({{Power::POWER_hpMaxRate, 1000}, {Power::POWER_infantryHpMax, 500}, {Power::POWER_load, 50}});
  SoldierPowerList infantry = power_.getPowerListValue(kInfantry);
  EXPECT_EQ(infantry[Power::POWER_hp], 375) << "the general rate counts twice";
  EXPECT_EQ(infantry[Power::POWER_load], 400);
  EXPECT_EQ(power_.getPowerListValue(kCavalry)[Power::POWER_hp], 288);
  EXPECT_EQ(power_.getOneSoldierFightById(unknown), 0);
}

// What a sortie tells of the enemy has to be comparable with what it tells of the player's team.
TEST_F(TeamTest, enemiesAreAsStrongAsTheyLook) {
  logInWith({});
  for (Row group : ConfigDataManager::table(ConfigData::MonsterGroupConfig)) {
    double fight = 0;
    bool hasBeasts = false;
    for (int post = 1; post <= Team::POSTS; ++post) {
      const auto& monsterAndNum = group.cells<int>("position" + std::to_string(post));
      if (monsterAndNum.size() != 2) continue;
      const int kind = ConfigDataManager::find(ConfigData::MonsterConfig, monsterAndNum[0]).num("model");
      fight += power_.getPosAllFight({post, kind, monsterAndNum[1]}, {});
      hasBeasts = hasBeasts || !ConfigDataManager::find(ConfigData::ArmKindsConfig, kind);
    }

    if (!hasBeasts) {
      EXPECT_NEAR(group.num("force"), fight, 1 + fight / 1000) << group.num("ID");
    }
  }
}

// ---- what the server remembers

class SavedTeamTest : public ArmyTest {};

TEST_F(SavedTeamTest, aSavedTeamHasTheMenWhoAreThereNow) {
  logInWith({{kInfantry, 1000}},
            R"("info": [{"type": 2, "members": [{"post": 1, "typeid": 101, "num": 400},
                                                {"post": 2, "typeid": 101, "num": 700}]}])");
  auto defenders = [this] { return menByPost(teams_.getTeam(SavedTeam::DEFENCE)); };
  EXPECT_EQ(defenders(), (Men{{1, {kInfantry, 400}}, {2, {kInfantry, 500}}}));

  soldiers_.updateSoldiersList({{kInfantry, 450}});
  EXPECT_EQ(defenders(), (Men{{1, {kInfantry, 400}}, {2, {kInfantry, 50}}}));
  soldiers_.updateSoldiersList({{kInfantry, 0}});
  EXPECT_THAT(defenders(), IsEmpty());

  soldiers_.updateSoldiersList({{kInfantry, 1000}});
  EXPECT_EQ(defenders().size(), 2) << "the places of those who were away are kept";
  EXPECT_THAT(teams_.getTeam(SavedTeam::ARENA), IsEmpty());
}

TEST_F(SavedTeamTest, anAdviserLeadsWhileHeIsFree) {
  constexpr int preset = 3;
  constexpr Id another{8};  // an adviser of the same kind
  logInWith({{kInfantry, 1000}}, R"("adviserinfos": [{"id": "7", "typeId": 517}, {"id": "8", "typeId": 517}],
    "teamInfo": [{"type": 3, "name": "主力", "members": [{"post": 9, "typeid": 517, "num": 1, "adviserId": "7"},
                                                        {"post": 1, "typeid": 101, "num": 700}]}])");
  auto& advisers = proxy<ConsigliereProxy>();
  auto leaderOf = [](const TeamSlots& team) {
    const TeamSlot* leader = adviserOf(team);
    return leader ? leader->adviserId : kNobody;
  };
  auto leaderAndMenAtFirstPost = [&] {
    const TeamSlots team = teams_.getPreset(preset);
    return std::pair(leaderOf(team), team.front().num);
  };
  EXPECT_EQ(leaderAndMenAtFirstPost(), std::pair(adviserId, 540));

  constexpr int office = 2;
  advisers.onNewInfoResp({{adviserId, kZhugeLiang, 0, office}});
  EXPECT_EQ(leaderAndMenAtFirstPost(), std::pair(kNobody, 500))
      << "in a preset only the adviser whom the player has chosen leads";

  teams_.onFightUpdatePveTeam(BattleType::level, teams_.getTeamDataMap().at(preset).members_);
  EXPECT_EQ(leaderOf(teams_.getPveTeamInfo()), another);

  constexpr int gone = 0;
  advisers.onNewInfoResp({{another, gone}});
  EXPECT_EQ(leaderOf(teams_.getPveTeamInfo()), kNobody);
}

TEST_F(SavedTeamTest, theTeamsOfTheLastCampaignAndAgainstTheLordsCityAreRemembered) {
  logInWith({{kInfantry, 1000}});
  teams_.onFightUpdatePveTeam(BattleType::level, {{2, kInfantry, 30}});
  teams_.onFightUpdatePveTeam(BattleType::arena, {{2, kInfantry, 40}});
  EXPECT_EQ(menByPost(teams_.getPveTeamInfo()), (Men{{2, {kInfantry, 30}}})) << "the arena has a team of its own";

  constexpr Id highId{~uint64_t(0) - 5};  // needs all 64 bits
  const TeamSlots team{{1, kInfantry, 9}, {TeamSlot::ADVISER, kZhugeLiang, 1, highId, 2}};
  teams_.setLordCityAttackTeam(team);
  EXPECT_EQ(teams_.getLordCityAttackTeam(), team);
  teams_.resetLordCityAttackTeam();
  EXPECT_THAT(teams_.getLordCityAttackTeam(), IsEmpty());
}

TEST_F(SavedTeamTest, aTeamIsSavedThoughTheAnswerDoesNotRepeatIt) {
  connect();
  logInWith({{kInfantry, 1000}});
  teams_.saveTeam(SavedTeam::ARENA, {{1, kInfantry, 5}}, 100);
  receive(SAVE_TEAM, R"({"rs": 0})");
  EXPECT_TRUE(teams_.hasMen(SavedTeam::ARENA));
}

TEST_F(SavedTeamTest, presetsAreSavedAndRenamed) {
  connect();
  logInWith({{kInfantry, 1000}});
  const TeamSlots members{{1, kInfantry, 5}};

  // The answer may repeat the team, with its number or without, or leave it out.
  teams_.savePreset({2, "奇兵", members});
  receive(SAVE_PRESET,
          R"({"rs": 0, "info": {"type": 2, "name": "奇兵", "members": [{"post": 1, "typeid": 101, "num": 5}]}})");
  EXPECT_EQ(teams_.getPreset(2).size(), 1);
  teams_.savePreset({3, "伏兵", members});
  receive(SAVE_PRESET, R"({"rs": 0})");
  EXPECT_EQ(teams_.getPreset(3).size(), 1);
  teams_.savePreset({1, "正兵", members});
  receive(SAVE_PRESET, R"({"rs": 0, "info": {"name": "正兵", "members": [{"post": 1, "typeid": 101, "num": 5}]}})");
  EXPECT_EQ(teams_.getPreset(1).size(), 1);

  teams_.renamePreset(2, "疑兵");
  receive(RENAME_PRESET, R"({"rs": -1})");
  EXPECT_EQ(teams_.getTeamDataMap().at(2).name, "奇兵");
  teams_.renamePreset(2, "疑兵");
  receive(RENAME_PRESET, R"({"rs": 0})");
  EXPECT_EQ(teams_.getTeamDataMap().at(2).name, "疑兵");
}

// ---- the strongest team, as the client estimates it and as the server does

class StrongestTeamTest : public ArmyTest, public testing::WithParamInterface<const char*> {
 protected:
  static Team strongestTeam() {
    Team team;
    team.fill(Team::Best::FIGHT);
    return team;
  }
};

// Screens compare the role's fighting power, which the server tells, with the client's estimate of a team.
TEST_P(StrongestTeamTest, isWhatTheServerTakesForTheRolesPower) {
  server_.play(GetParam());
  logIn();
  const double before = strongestTeam().sums().fight;
  EXPECT_NEAR(double(attribute(Power::POWER_highestCapacity)), before, 1);

  server_.give(
      {{GamePowerConfig::Soldier, kInfantryGrade6, 20'000}, {GamePowerConfig::Resource, Power::POWER_command, 20}});
  passTime(0.5);
  const double highest = strongestTeam().sums().fight;
  EXPECT_GT(highest, before);
  EXPECT_NEAR(double(attribute(Power::POWER_highestCapacity)), highest, 1);

  server_.give({{GamePowerConfig::Soldier, kInfantryGrade6, -20'000}});
  passTime(0.5);
  EXPECT_NEAR(double(attribute(Power::POWER_highestCapacity)), highest, 1)
      << "the highest power that the player ever had";
}

TEST_P(StrongestTeamTest, fightsAsItLooks) {
  server_.play(GetParam());
  logIn();
  const Team team = strongestTeam();
  Json slots = Json::array();
  for (const TeamSlot& slot : team.slots())
    slots.push_back({{"post", slot.post}, {"typeid", slot.typeid_}, {"num", slot.num}, {"adviserLv", slot.adviserLv}});

  World world(GetParam());
  const auto powerInFight = double(powerOf(playersArmy(world, slots)));

  EXPECT_NEAR(powerInFight / team.sums().fight, 1, 0.001);
}

INSTANTIATE_TEST_SUITE_P(Accounts, StrongestTeamTest, testing::Values("player", "veteran"));

}  // namespace
