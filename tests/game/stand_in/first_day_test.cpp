// A new player's first days: he does what the main task asks and has only what the game gives him.
#include "framework/config_data_manager.h"
#include "game/battle_type.h"
#include "game/building_config.h"
#include "game/proxy/heroes/hero_proxy.h"
#include "game/proxy/player/task_proxy.h"
#include "game/proxy/world/scout_proxy.h"
#include "game/stand_in/stand_in_test.h"
#include "game/world_layout.h"
#include "server/modules/army/men.h"
#include "server/modules/army/teams.h"

namespace {

using Kind = GamePowerConfig;
using Power = PlayerPowerDefine;
using Types = BuildingTypeConfig;

constexpr int kInfantry = 101, kCavalry = 201;         // rows of ArmKindsConfig
constexpr int kBarracksPlace = 2, kAcademyPlace = 12;  // rows of BuildOpenConfig
constexpr int kIronMine = 3;                           // a type of buildings
constexpr int kHour = 3600, kDay = 24 * kHour;

class FirstDayTest : public StandInTest {
 protected:
  explicit FirstDayTest(const std::string& account = "beginner") : StandInTest(account) {}

  // Plays on as a player does who looks in every ten minutes. Returns the main task that he has come to.
  Row playFor(int seconds) {
    constexpr int pause = 600;
    Row task = takeRewardsAndGetTask();
    for (int passed = 0; passed < seconds; passed += pause) {
      recruit();

      // He works on one task after the other, until one has to wait.
      int workedOn = 0;
      while (task.num("showorder") > workedOn) {
        workedOn = task.num("showorder");
        workOn(task);
        task = takeRewardsAndGetTask();
      }

      liveOnFor(pause);
      task = takeRewardsAndGetTask();
    }
    return task;
  }

  // Takes every reward of a main task that waits. Returns the task of the main line that runs then.
  Row takeRewardsAndGetTask() {
    Row running;
    bool hasListChanged = true;
    while (hasListChanged) {
      hasListChanged = false;
      const Json tasks = ask(TaskProxy::ASK_TASKS)["taskInfos"];
      for (const Json& task : tasks) {
        if (task["tableType"] != TaskInfo::MAIN) continue;
        Row row = ConfigDataManager::find(ConfigData::MainMissionConfig, task["typeId"].get<int>());
        if (row.num("type") == TaskInfo::MAIN_LINE) running = row;
        if (task["state"] != TaskInfo::FINISHED) continue;

        const Json reward{{"tableType", int(TaskInfo::MAIN)}, {"typeId", task["typeId"]}};
        hasListChanged = ask(TaskProxy::TAKE_REWARD, reward)["rs"] == 0;
        break;
      }
    }
    return running;
  }

  // Lets time pass, and then asks for what has ended, grown back or healed meanwhile.
  void liveOnFor(int seconds) {
    passTime(seconds);

    for (const CityBuilding& building : std::vector(player_.buildings)) {
      Json place{{"buildingType", building.type}, {"index", building.index}};
      if (building.end != 0) ask(BuildingProxy::CONFIRM_UPGRADES, {{"buildingShortInfos", Json::array({place})}});
      for (const CityBuilding::Order& order : building.orders) {
        place["order"] = order.number;
        ask(BuildingProxy::CONFIRM_ORDER, place);
      }
    }

    ask(RoleProxy::ASK_FOR_ENERGY);
    ask(RoleProxy::ASK_FOR_CRUSADE_ENERGY);
    constexpr int all = 0, forSilver = 2;
    ask(SoldierProxy::HEAL, {{"typeid", all}, {"type", forSilver}});
  }

  void workOn(Row task) {
    // The `stype` of tasks that ask for no deed.
    enum {
      SCIENCE = 20,
      COMMAND = 24,
      SKILL = 25,
      HERO_LEVEL = 28,
      LINEUP = 38,
      BUILDING = 44,
      LEGION = 47,
      FIELDS = 49
    };
    const int what = task.num("finishcond1");
    switch (task.num("stype")) {
      case Player::STAGE:
        return winNextStage();
      case Player::BEAT_BANDITS:
        return beatBandits();
      case Player::ARENA:
        return fightInArena();
      case Player::WIN_EXPEDITION:
        return winExpedition();
      case Player::TRAIN:
        return produce(Types::BARRACK, kBarracksPlace, what, task.num("finishcond2"));
      case Player::DRAW:
        ask(PubProxy::DRAW_AT_BANQUET);
        return;
      case SCIENCE:
        return produce(Types::SCIENCE, kAcademyPlace, what, 1);
      case Player::GATHER:
        return gather();
      case COMMAND:
        ask(PromotionProxy::RAISE_COMMAND);
        return;
      case SKILL:
        ask(SkillProxy::RAISE_SKILL, {{"skillId", 1}});
        return;
      case HERO_LEVEL:
        return trainFirstHero();
      case LEGION:
        return joinLegion();
      case LINEUP:
        return placeAnotherHero();
      case BUILDING:
        return raise(what);
      case FIELDS:
        return buildOnFreeSlot(kIronMine);
    }
  }

  // ---- the city

  // Begins the building's next level or, if another building has to rise first, that one's.
  void raise(int type) {
    const int level = player_.highestLevel(type);
    for (const auto& [neededType, neededLevel] :
         BuildingConfig::level(type, level).cells<BuildingLevelCell>("commandlv"))
      if (player_.highestLevel(neededType) < neededLevel) return raise(neededType);

    if (const int index = placeOfHighest(type)) {
      beginUpgrade(type, index);
    } else {
      buildOnFreeSlot(type);
    }
  }
  // Where the highest building of the type stands or, if there is none yet, the place that the city has for it; 0: none.
  int placeOfHighest(int type) const {
    const int level = player_.highestLevel(type);
    int place = 0;
    for (const CityBuilding& building : player_.buildings)
      if (building.type == type && building.level == level) place = building.index;
    if (place != 0 || BuildingConfig::isField(type)) return place;

    for (Row row : BuildingConfig::inCity())
      if (row.num("type") == type) return row.num("ID");
    return 0;
  }
  void buildOnFreeSlot(int type) {
    for (Row slot : BuildingConfig::slots(player_.highestLevel(Types::COMMAND))) {
      const bool hasBegun = beginUpgrade(type, slot.num("ID"));
      if (hasBegun) return;
    }
  }
  bool beginUpgrade(int type, int index) {
    constexpr int withResources = 1;
    const Json place{{"buildingType", type}, {"index", index}};
    const Json begun =
        ask(BuildingProxy::UPGRADE, {{"type", withResources}, {"buildingShortInfos", Json::array({place})}});
    return begun["buildingShortInfos"][0]["rs"] == 0;
  }
  void produce(int type, int index, int product, int num) {
    ask(BuildingProxy::PRODUCE, {{"buildingType", type}, {"index", index}, {"typeid", product}, {"num", num}});
  }

  // Unless he has filled a store from the map, he can sleep for a night without losing what the city yields.
  void expectRoomForANight() {
    constexpr int hoursAsleep = 8;
    for (int i = 0; i <= Power::POWER_food - Power::POWER_tael; ++i) {
      const int resource = Power::POWER_tael + i;
      if (player_.deeds.contains({Player::HAUL, resource})) continue;
      const int64_t inTheMorning = player_.attr(resource) + hoursAsleep * player_.attr(Power::POWER_tael_Yield + i);
      EXPECT_LT(inTheMorning, player_.attr(Power::POWER_tael_Capacity + i))
          << resource << ", residence " << player_.highestLevel(Types::COMMAND);
    }
  }

  // ---- his army

  void recruit() {
    bool hasMoreCommand = true;  // more of it means more men in each team
    while (hasMoreCommand) hasMoreCommand = ask(PromotionProxy::RAISE_COMMAND)["rs"] == 0;

    const int64_t menAtPost = player_.attr(Power::POWER_command);
    for (int soldier : {kCavalry, kInfantry}) {
      if (player_.held(Kind::Soldier, soldier) < 3 * menAtPost)
        produce(Types::BARRACK, kBarracksPlace, soldier, int(menAtPost));
    }
  }

  // Each open post is full of soldiers: of both kinds by turns, or all of the kind that he has.
  Json bestTeam() {
    Json team = Json::array();
    for (Row post : ConfigDataManager::table(ConfigData::TroopsStartConfig)) {
      const auto& needed = post.cells<int>("buildLv");  // a building's type and level
      if (player_.highestLevel(needed[0]) < needed[1]) break;

      int soldier = team.size() % 2 == 0 ? kCavalry : kInfantry;
      const bool hasSome = player_.held(Kind::Soldier, soldier) > 0;
      if (!hasSome) soldier = soldier == kCavalry ? kInfantry : kCavalry;
      team.push_back(
          {{"post", post.num("troopsID")}, {"typeid", soldier}, {"num", player_.attr(Power::POWER_command)}});
    }
    return team;
  }

  // Sends the request of a fight only if he will win it with light losses.
  void fightIfSafe(int command, const Json& request, int monsterGroup) {
    const FightResult foreseen =
        fight({.type = BattleType::level, .left = playersArmy(world_, bestTeam()), .right = monsters(monsterGroup)});
    if (foreseen.stars < 3) return;

    const Json report = ask(command, request);
    if (command == BattleProxy::FIGHT) {
      std::set<Json> won;
      for (const Json& gain : report["battle"]["reward"]["rewardInfo"]) {
        const bool isNew = won.insert(Json::array({gain["power"], gain["typeid"]})).second;
        EXPECT_TRUE(isNew) << request["id"] << gain << " is listed twice";
      }
    }
    endLastFight();
  }

  void winNextStage() {
    ask(PromotionProxy::RAISE_MILITARY_RANK);  // the next chapter may ask for a higher one
    for (Row stage : ConfigDataManager::table(ConfigData::EventConfig)) {
      const int id = stage.num("ID");
      const int64_t stars = lookUpOrEmpty(player_.deeds, {Player::STAGE, id});
      if (stars == 3) continue;
      return fightIfSafe(BattleProxy::FIGHT, {{"type", int(BattleType::level)}, {"id", id}, {"infos", bestTeam()}},
                         stage.num("monstergroup"));
    }
  }
  void winExpedition() {
    Row stage = *ConfigDataManager::table(ConfigData::AdventureEventConfig).begin();
    fightIfSafe(BattleProxy::FIGHT,
                {{"type", int(BattleType::explore)}, {"id", stage.num("ID")}, {"infos", bestTeam()}},
                stage.num("monstergroup"));
  }
  void beatBandits() {
    const Json camps = ask(LOGIN_SNAPSHOT)["banditDungeonInfos"];
    for (const Json& camp : camps) {
      Row event = ConfigDataManager::find(ConfigData::PanditMonsterConfig, camp["eventId"].get<int>());
      fightIfSafe(BanditDungeonProxy::ATTACK, {{"id", camp["id"]}, {"infos", bestTeam()}}, event.num("monstergroup"));
    }
  }
  void fightInArena() {
    keepTeam(player_, SavedTeam::ARENA, bestTeam());
    const Json rivals = ask(ArenaProxy::GET_INFO)["areaInfo"]["fightInfos"];
    ask(ArenaProxy::CHALLENGE, {{"rank", rivals.back()["rank"]}});
    ask(BattleProxy::FIGHT, {{"type", int(BattleType::arena)}});
  }

  void gather() {
    const Json found = searchAroundCity();
    for (const Json& place : found) {
      const bool isWeakPoint =
          place["type"] == WorldSearchInfo::RESOURCE && WorldLayout::getTileByPos(place["x"], place["y"]).level == 1;
      if (isWeakPoint && player_.part(MARCHES).empty())
        ask(MarchProxy::ATTACK_OR_GATHER, {{"team", bestTeam()}, {"x", place["x"]}, {"y", place["y"]}});
    }
  }

  // ---- heroes and other players

  void placeAnotherHero() {
    int lastPost = 0;
    std::set<int> placedKinds;
    const auto heroes = player_.holdings.all(Kind::Hero);  // a copy, since the request changes one of them
    for (const auto& [id, hero] : heroes) {
      const int post = hero["heroPosition"];
      if (post == 0) continue;
      lastPost = std::max(lastPost, post);
      placedKinds.insert(hero["heroId"].get<int>());
    }

    for (const auto& [id, hero] : heroes) {
      const int kind = hero["heroId"];
      if (HeroProxy::isExpCar({.heroId = kind}) || placedKinds.contains(kind)) continue;
      ask(HeroProxy::PLACE_HERO, {{"heroId", id}, {"position", lastPost + 1}});
      return;
    }
    ask(PubProxy::DRAW_NINE_AT_BANQUET);  // he has no other hero yet
  }

  // The hero at the first post eats all those who have none.
  void trainFirstHero() {
    bool hasDrawn = true;
    while (hasDrawn) hasDrawn = ask(PubProxy::DRAW_AT_BANQUET)["rs"] == 0;

    constexpr int higherLevel = 1;
    const auto heroes = player_.holdings.all(Kind::Hero);  // a copy, since feeding changes them
    for (const auto& [id, hero] : heroes) {
      if (hero["heroPosition"] != 1) continue;
      for (const auto& [foodId, food] : heroes) {
        if (food["heroPosition"] != 0) continue;
        const Json eaten{{"heroId", foodId}, {"num", food["num"]}};
        ask(HeroProxy::TRAIN_HERO, {{"heroId", id}, {"upType", higherLevel}, {"useInfo", Json::array({eaten})}});
      }
    }
  }

  void joinLegion() {
    const Json legions = ask(LegionProxy::GET_RECOMMENDED)["recommendInfos"];
    for (const Json& legion : legions) applyToLegion(legion["id"]);
  }
};

TEST_F(FirstDayTest, theMainTasksLeadOnWithoutALongWait) {
  constexpr int mostHours = 18;
  constexpr int trainAHero = 345;  // the place in the main line of the task that has to be done by then
  Row task = takeRewardsAndGetTask();
  for (int hour = 0; hour < mostHours && task.num("showorder") <= trainAHero; ++hour) {
    task = playFor(kHour);
    expectRoomForANight();
  }

  EXPECT_GT(task.num("showorder"), trainAHero) << task.text("name");
  EXPECT_LE(player_.attr(Power::POWER_level), 15);
}

TEST_F(FirstDayTest, theNextDaysLeadOnToTheThirdChapter) {
  constexpr int awake = 14 * kHour, asleep = 10 * kHour;
  constexpr int mostDays = 4;
  constexpr int thirdChapter = 490;  // the place in the main line of the task that begins it
  Row task = takeRewardsAndGetTask();
  for (int day = 0; day < mostDays && task.num("showorder") <= thirdChapter; ++day) {
    task = playFor(awake);
    liveOnFor(asleep);
  }

  EXPECT_GT(task.num("showorder"), thirdChapter) << task.text("name");
}

TEST_F(FirstDayTest, eachDayOffersOtherBountiesUnlessOneIsAccepted) {
  auto offered = [this] {
    std::vector<int> bounties;
    const Json tasks = ask(TaskProxy::ASK_TASKS)["taskInfos"];
    for (const Json& task : tasks)
      if (task["tableType"] == TaskInfo::DAILY) bounties.push_back(task["typeId"]);
    return bounties;
  };

  const auto first = offered();
  passTime(kDay);
  const auto second = offered();
  EXPECT_NE(second, first);

  const Json acceptance{{"type", int(TaskProxy::DailyAction::ACCEPT)}, {"typeId", second.at(0)}};
  ASSERT_EQ(ask(TaskProxy::CHANGE_DAILY, acceptance)["rs"], 0);
  passTime(kDay);
  EXPECT_EQ(offered(), second);
}

// What is still closed for him brings no points, and boxes for other levels are not his.
TEST_F(FirstDayTest, exploitsBeginWithTheLevelThatOpensThem) {
  constexpr int levelForVictories = 22;                  // opens an exploit that pays 2 points for each victory
  constexpr int firstBox = 1, firstBoxOfTheStrong = 11;  // for the levels up to 25, and from 26 on
  player_.didTimes(Player::WIN_ON_MAP, 50);
  letConsequencesFollow();
  EXPECT_EQ(player_.attr(Power::POWER_exploits), 0);

  setAttribute(Power::POWER_level, levelForVictories);
  player_.didTimes(Player::WIN_ON_MAP, 13);
  letConsequencesFollow();
  EXPECT_EQ(player_.attr(Power::POWER_exploits), 26);

  EXPECT_NE(ask(TaskProxy::TAKE_EXPLOIT_BOX, {{"id", firstBoxOfTheStrong}})["rs"], 0);
  EXPECT_EQ(ask(TaskProxy::TAKE_EXPLOIT_BOX, {{"id", firstBox}})["rs"], 0);
  player_.add(Power::POWER_level, 4);
  EXPECT_NE(ask(TaskProxy::TAKE_EXPLOIT_BOX, {{"id", firstBoxOfTheStrong}})["rs"], 0)
      << "he has had the first box today";
}

struct GrownCityTest : FirstDayTest {
  GrownCityTest() : FirstDayTest("player") {}
};

TEST_F(GrownCityTest, whatTheMainLineAsksForOnceMayHaveBeenDoneBefore) {
  constexpr int trainFiftyCavalry = 10, useAnItem = 1004;  // rows of MainMissionConfig, one after the other
  Row task = takeRewardsAndGetTask();
  ASSERT_EQ(task.num("ID"), trainFiftyCavalry) << task.text("name");

  player_.did(Player::TRAIN, kCavalry, 20);
  player_.did(Player::USE_ITEM);
  EXPECT_EQ(takeRewardsAndGetTask().num("ID"), trainFiftyCavalry);

  player_.did(Player::TRAIN, kCavalry, 30);
  EXPECT_THAT(takeRewardsAndGetTask().num("ID"),
              testing::AllOf(testing::Ne(trainFiftyCavalry), testing::Ne(useAnItem)));
}

}  // namespace
