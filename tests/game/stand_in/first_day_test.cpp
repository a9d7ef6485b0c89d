// A new player's first days: he does what the main task asks and has only what the game gives him.
#include "framework/config_data_manager.h"
#include "game/battle_type.h"
#include "game/building_config.h"
#include "game/proxy/heroes/hero_proxy.h"
#include "game/proxy/player/task_proxy.h"
#include "game/stand_in/stand_in_test.h"
#include "game/world_layout.h"
#include "server/modules/army/men.h"
#include "server/modules/army/teams.h"

namespace {

using Kind = GamePowerConfig;
using Power = PlayerPowerDefine;
using Types = BuildingTypeConfig;

class FirstDayTest : public StandInTest {
 protected:
  explicit FirstDayTest(const std::string& account = "beginner") : StandInTest(account) {}

  // Takes every reward that waits; the main task that runs then.
  Row mainTask() {
    Row running;
    for (bool isNew = true; std::exchange(isNew, false);) {
      const Json list = ask(190000)["taskInfos"];
      for (const Json& task : list) {
        if (task["tableType"] != TaskInfo::MAIN) continue;
        Row row = ConfigDataManager::find(ConfigData::MainMissionConfig, task["typeId"].get<int>());
        if (row.num("type") == TaskInfo::MAIN_LINE) running = row;
        if (task["state"] != TaskInfo::FINISHED) continue;
        isNew = ask(190001, {{"tableType", int(TaskInfo::MAIN)}, {"typeId", task["typeId"]}})["rs"] == 0;
        break;  // the list has changed with the reward
      }
    }
    return running;
  }

  void live(int seconds) {
    passTime(seconds);
    for (const CityBuilding& building : std::vector(player_.buildings)) {
      Json place{{"buildingType", building.type}, {"index", building.index}};
      if (building.end != 0) ask(280002, {{"buildingShortInfos", Json::array({place})}});
      for (const CityBuilding::Order& order : building.orders) {
        place["order"] = order.number;
        ask(280007, place);
      }
    }
    ask(20501);
    ask(20502);  // energy grows back
    ask(40002, {{"typeid", 0}, {"type", 0}});
  }

  // The building's next level, or first what that one needs.
  void build(int type) {
    int level = player_.highestLevel(type);
    for (const auto& [needed, least] : BuildingConfig::level(type, level).cells<BuildingLevelCell>("commandlv"))
      if (player_.highestLevel(needed) < least) return build(needed);
    Json place{{"buildingType", type}};
    for (const CityBuilding& building : player_.buildings)
      if (building.type == type && building.level == level) place["index"] = building.index;
    if (!place.contains("index") && !BuildingConfig::isField(type)) {
      for (Row one : BuildingConfig::inCity())
        if (one.num("type") == type && !place.contains("index")) place["index"] = one.num("ID");
    }
    if (place.contains("index")) {
      start(place);
    } else {
      buildField(type);
    }
  }
  void buildField(int type) {
    for (Row slot : BuildingConfig::slots(player_.highestLevel(Types::COMMAND)))
      if (start({{"buildingType", type}, {"index", slot.num("ID")}})) return;
  }
  bool start(const Json& place) {
    return ask(280001, {{"type", 1}, {"buildingShortInfos", Json::array({place})}})["buildingShortInfos"][0]["rs"] == 0;
  }
  bool make(int type, int index, int product, int num) {
    Json order{{"buildingType", type}, {"index", index}, {"typeid", product}, {"num", num}};
    return ask(280006, order)["rs"] == 0;
  }

  // A team of as many of the best soldiers as find a place.
  Json team() {
    Json all = Json::array();
    int64_t most = player_.attr(Power::POWER_command);
    for (Row post : ConfigDataManager::table(ConfigData::TroopsStartConfig)) {
      const auto& need = post.cells<int>("buildLv");
      if (player_.highestLevel(need[0]) < need[1]) break;
      int kind = all.size() % 2 == 0 ? 201 : 101;
      if (player_.held(Kind::Soldier, kind) == 0) kind = 302 - kind;
      all.push_back({{"post", post.num("troopsID")}, {"typeid", kind}, {"num", most}});
    }
    return all;
  }
  void recruit() {
    constexpr int barracks = 2;
    while (ask(20004)["rs"] == 0) {  // raises command: more men in each team
    }
    for (int kind : {201, 101}) {
      if (player_.held(Kind::Soldier, kind) < 3 * player_.attr(Power::POWER_command))
        make(Types::BARRACK, barracks, kind, int(player_.attr(Power::POWER_command)));
    }
  }
  void fight(const Json& request, int group) {
    if (::fight({.type = BattleType::level, .left = playersArmy(world_, team()), .right = monsters(group)}).stars < 3)
      return;
    const Json report = ask(request.contains("type") ? 50000 : 340001, request);
    if (request.contains("type")) {
      std::set<Json> won;  // a stage lists nothing twice
      for (const Json& gain : report["battle"]["reward"]["rewardInfo"])
        EXPECT_TRUE(won.insert(Json::array({gain["power"], gain["typeid"]})).second) << request["id"] << gain;
    }
    auto& [id, battle] = *world_.shared.of<KeptFights>().rbegin();
    while (battle.onSeen) ask(50001, {{"id", id}});
  }
  void conquer() {
    ask(20001);  // the next chapter may ask for a higher rank
    for (Row stage : ConfigDataManager::table(ConfigData::EventConfig)) {
      if (lookUpOrEmpty(player_.deeds, {Player::STAGE, stage.num("ID")}) == 3) continue;
      return fight({{"type", int(BattleType::level)}, {"id", stage.num("ID")}, {"infos", team()}},
                   stage.num("monstergroup"));
    }
  }
  void beatBandits() {
    const Json camps = ask(LOGIN_SNAPSHOT)["banditDungeonInfos"];
    for (const Json& camp : camps) {
      Row event = ConfigDataManager::find(ConfigData::PanditMonsterConfig, camp["eventId"].get<int>());
      fight({{"id", camp["id"]}, {"infos", team()}}, event.num("monstergroup"));
    }
  }
  void placeHero() {
    std::set<int> posts{0}, kinds;
    const auto heroes = player_.holdings.all(Kind::Hero);  // a copy: one of them changes
    for (const auto& [id, hero] : heroes)
      if (posts.insert(hero["heroPosition"]).second) kinds.insert(hero["heroId"].get<int>());
    for (const auto& [id, hero] : heroes) {
      if (!HeroProxy::isExpCar({.heroId = hero["heroId"]}) && !kinds.contains(hero["heroId"]))
        return void(ask(300000, {{"heroId", id}, {"position", *posts.rbegin() + 1}}));
    }
    ask(450005);  // nine draws at once for another hero
  }
  void challenge() {
    keepTeam(player_, SavedTeam::ARENA, team());
    ask(200001, {{"rank", ask(200000)["areaInfo"]["fightInfos"].back()["rank"]}});
    ask(50000, {{"type", int(BattleType::arena)}});
  }
  void explore() {
    Row stage = *ConfigDataManager::table(ConfigData::AdventureEventConfig).begin();
    fight({{"type", int(BattleType::explore)}, {"id", stage.num("ID")}, {"infos", team()}}, stage.num("monstergroup"));
  }

  void trainHero() {
    while (ask(450004)["rs"] == 0) {  // the tavern has food for the hero
    }
    const auto heroes = player_.holdings.all(Kind::Hero);  // a copy: feeding changes them
    for (const auto& [id, hero] : heroes) {
      for (const auto& [other, food] : heroes) {
        if (hero["heroPosition"] == 1 && food["heroPosition"] == 0)
          ask(300001, {{"heroId", id}, {"upType", 1}, {"useInfo", {{{"heroId", other}, {"num", food["num"]}}}}});
      }
    }
  }
  void gather() {
    const Json& home = player_.info;
    const Json found = ask(80015, {{"x", home["worldTileX"]}, {"y", home["worldTileY"]}, {"opt", 0}})["checkInfos"];
    for (const Json& at : found) {
      if (at["type"] == 1 && WorldLayout::getTileByPos(at["x"], at["y"]).level == 1 && player_.part(MARCHES).empty())
        ask(80001, {{"team", team()}, {"x", at["x"]}, {"y", at["y"]}});
    }
  }
  void joinLegion() {
    const Json open = ask(220105)["recommendInfos"];
    for (const Json& legion : open) ask(220102, {{"id", legion["id"]}, {"type", 1}});
  }

  Row playOn(int seconds) {
    constexpr int pause = 600;
    Row task = mainTask();
    for (; seconds > 0; seconds -= pause) {
      recruit();
      for (int last = 0; task.num("showorder") > last;) {
        last = task.num("showorder");
        follow(task);
        task = mainTask();
      }
      live(pause);
      task = mainTask();
    }
    return task;
  }

  // Whenever he goes to sleep, each resource is more by the morning, unless he has filled his store from the map.
  void expectRoomForANight() {
    constexpr int night = 8;  // hours
    for (int i = 0; i <= Power::POWER_food - Power::POWER_tael; ++i) {
      const int kind = Power::POWER_tael + i;
      if (player_.deeds.contains({Player::HAUL, kind})) continue;
      EXPECT_LT(player_.attr(kind) + night * player_.attr(Power::POWER_tael_Yield + i),
                player_.attr(Power::POWER_tael_Capacity + i))
          << kind << ", residence " << player_.highestLevel(Types::COMMAND);
    }
  }

  void follow(Row task) {
    enum { SCIENCE = 20, COMMAND = 24, SKILL, HERO_LEVEL = 28, LINEUP = 38, BUILDING = 44, LEGION = 47, FIELDS = 49 };
    constexpr int academy = 12;
    int what = task.num("finishcond1");
    switch (task.num("stype")) {
      case Player::STAGE:
        return conquer();
      case Player::BEAT_BANDITS:
        return beatBandits();
      case Player::ARENA:
        return challenge();
      case Player::WIN_EXPEDITION:
        return explore();
      case Player::TRAIN:
        return void(make(Types::BARRACK, 2, what, task.num("finishcond2")));
      case Player::DRAW:
        return void(ask(450004));
      case SCIENCE:
        return void(make(Types::SCIENCE, academy, what, 1));
      case Player::GATHER:
        return gather();
      case COMMAND:
        return void(ask(20004));
      case SKILL:
        return void(ask(120001, {{"skillId", 1}}));
      case HERO_LEVEL:
        return trainHero();
      case LEGION:
        return joinLegion();
      case LINEUP:
        return placeHero();
      case BUILDING:
        return build(what);
      case FIELDS:
        return buildField(Types::MINT + 1);
    }
  }
};

TEST_F(FirstDayTest, theMainTasksLeadOnWithoutALongWait) {
  constexpr int hour = 3600, evening = 18, hero = 345;  // a place in the line of tasks that has to be reached
  Row task = mainTask();
  for (int i = 0; i < evening && task.num("showorder") <= hero; ++i) {
    task = playOn(hour);
    expectRoomForANight();
  }
  EXPECT_GT(task.num("showorder"), hero) << task.text("name");
  EXPECT_LE(player_.attr(Power::POWER_level), 15);
}

TEST_F(FirstDayTest, theNextDaysLeadOnToTheThirdChapter) {
  constexpr int awake = 14 * 3600;
  constexpr int asleep = 10 * 3600;
  constexpr int days = 4;
  constexpr int thirdChapter = 490;
  Row task = mainTask();
  for (int day = 0; day < days && task.num("showorder") <= thirdChapter; ++day) {
    task = playOn(awake);
    live(asleep);
  }
  EXPECT_GT(task.num("showorder"), thirdChapter) << task.text("name");
}

struct GrownCityTest : FirstDayTest {
  GrownCityTest() : FirstDayTest("player") {}
};

TEST_F(GrownCityTest, whatTheMainLineAsksForOnceMayHaveBeenDoneBefore) {
  constexpr int horsemen = 10, useItem = 1004;  // one after the other
  Row task = mainTask();
  ASSERT_EQ(task.num("ID"), horsemen) << task.text("name");
  player_.did(Player::TRAIN, 201, 20);
  player_.did(Player::USE_ITEM);
  EXPECT_EQ(mainTask().num("ID"), horsemen);
  player_.did(Player::TRAIN, 201, 30);
  EXPECT_THAT(mainTask().num("ID"), testing::AllOf(testing::Ne(horsemen), testing::Ne(useItem)));
}

TEST_F(FirstDayTest, eachDayOffersOtherBountiesUnlessOneIsAccepted) {
  constexpr int day = 86'400;
  auto offered = [this] {
    std::vector<int> all;
    const Json tasks = ask(190000)["taskInfos"];
    for (const Json& task : tasks)
      if (task["tableType"] == TaskInfo::DAILY) all.push_back(task["typeId"]);
    return all;
  };
  const auto first = offered();
  passTime(day);
  const auto second = offered();
  EXPECT_NE(second, first);
  ASSERT_EQ(ask(190002, {{"type", int(TaskProxy::DailyAction::ACCEPT)}, {"typeId", second.at(0)}})["rs"], 0);
  passTime(day);
  EXPECT_EQ(offered(), second);
}

// What is still closed for him brings no points, and chests for other levels are not his.
TEST_F(FirstDayTest, exploitsBeginWithTheLevelThatOpensThem) {
  constexpr int victories = 22, own = 1, ofTheStrong = 11;  // an exploit that they open; chests
  player_.didTimes(Player::WIN_ON_MAP, 50);
  ask(190000);
  EXPECT_EQ(player_.attr(Power::POWER_exploits), 0);
  player_.add(Power::POWER_level, victories - player_.attr(Power::POWER_level));
  player_.didTimes(Player::WIN_ON_MAP, 13);
  ask(190000);
  EXPECT_EQ(player_.attr(Power::POWER_exploits), 26);
  EXPECT_NE(ask(190004, {{"id", ofTheStrong}})["rs"], 0);
  EXPECT_EQ(ask(190004, {{"id", own}})["rs"], 0);
  player_.add(Power::POWER_level, 4);
  EXPECT_NE(ask(190004, {{"id", ofTheStrong}})["rs"], 0) << "he has had the first chest today";
}

}  // namespace
