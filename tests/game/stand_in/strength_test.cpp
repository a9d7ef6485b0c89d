// What makes the player stronger or quicker on the stand-in server, and where it shows.
#include <regex>

#include "framework/config_data_manager.h"
#include "game/battle_type.h"
#include "game/proxy/gear/consigliere_proxy.h"
#include "game/proxy/gear/equip_proxy.h"
#include "game/stand_in/stand_in_test.h"
#include "server/modules/army/men.h"
#include "server/modules/army/way.h"
#include "server/modules/city/production.h"
#include "server/modules/player/learning.h"

namespace {

using Kind = GamePowerConfig;
using Power = PlayerPowerDefine;
using Types = BuildingTypeConfig;

class StrengthTest : public StandInTest {
 protected:
  static Json team() {
    Json slots{{{"post", 9}, {"typeid", 517}, {"num", 1}}};
    for (int post = 1; post <= 6; ++post)
      slots.push_back({{"post", post}, {"typeid", 100 * (1 + post % 4) + 4}, {"num", 1000}});
    return slots;
  }
  // Measures fights against monsters and for cities, attacked and defended; what the city yields; how long things take.
  Json measure() {
    world_.handle(20008, {{"name", "赵云"}});  // any message: what follows from the last change is settled
    Json yields, times;
    for (int id = Power::POWER_tael_Capacity; id <= Power::POWER_warehouse_Yield; ++id)
      yields.push_back(player_.attr(id));
    int64_t gold = player_.attr(Power::POWER_gold);
    world_.beginDay();
    yields.push_back(player_.attr(Power::POWER_gold) - gold);

    yields.push_back(OwnPower(player_).load(104));

    times.push_back(upgradeTime(player_, Types::COMMAND, 30));
    for (auto [building, product] : {std::pair{Types::SCIENCE, 2}, {Types::BARRACK, 104}, {Types::REFORM, 104}})
      times.push_back(orderTime(player_, {building, 1, 10}, {product, 1000}));
    times.push_back(marchSeconds(player_, {1, 1}));
    times.push_back(gatheringSpeed(player_, ConfigDataManager::find(ConfigData::ResourcePointConfig, 1009), 0));

    Json fights;
    Army own = armyAsListed(player_, team());
    Army lord = typicalArmy(*world_.cast.byPower()[2]);
    Army monsters{.name = "流寇", .troops = {{1, 105, 20'000}, {2, 205, 20'000}, {4, 405, 20'000}}};
    RewardItem experience{Kind::Resource, Power::POWER_exp, 100'000};
    for (const FightOrder& order :
         {FightOrder{BattleType::level, 0, own, monsters, {experience}, {experience}},
          FightOrder{BattleType::world_def, 0, own, lord}, FightOrder{BattleType::world_def, 0, lord, own}})
      fights.push_back(fight(order).report());
    return {yields, times, fights};
  }
};

TEST_F(StrengthTest, everythingThatIsRaisedShowsSomewhere) {
  Json last = measure();
  auto expectMore = [&](const std::string& what, int id, const std::function<void()>& raise) {
    raise();
    Json now = measure();
    EXPECT_NE(now, last) << what << " " << id;
    last = now;
  };

  for (Row science : ConfigDataManager::table(ConfigData::MuseumConfig))
    expectMore("science", science.num("ID"), [&] { player_.learn(science.num("scienceType")); });

  player_.add({Kind::Item, 4012, 1'000'000});
  for (Row skill : ConfigDataManager::table(ConfigData::SkillConfig)) {
    expectMore("skill", skill.num("ID"),
               [&] { EXPECT_EQ(ask(120001, {{"skillId", skill.num("ID")}, {"type", 0}})["rs"], 0); });
  }

  for (Row office : ConfigDataManager::table(ConfigData::InteriorConfig)) {
    int post = office.num("ID");
    ask(260008, {{"pos", post}});
    last = measure();
    expectMore("post", post, [&] {
      for (const auto& [id, adviser] : std::map(player_.holdings.all(Kind::Counsellor)))
        if (ask(260007, {{"id", std::to_string(id)}, {"pos", post}})["rs"] == 0) return;
      FAIL() << "nobody is free";
    });
  }

  // The player gives to his legion until its sciences are high enough, however many days that takes.
  constexpr int gold = 200, raises = 1, lastNeeds = 12;
  player_.add(Power::POWER_gold, 1'000'000'000);
  auto hall = [this] { return world_.ask(220010, Json::object())["techInfo"]; };
  while (hall()["techLv"] < lastNeeds) {
    if (world_.ask(220008, {{"power", gold}})["rs"] != 0) world_.beginDay();
    world_.ask(220010, {{"opt", raises}});  // raises the level; refused as long as it is too early
  }
  for (Row science : ConfigDataManager::table(ConfigData::LegionScienceConfig)) {
    int id = science.num("ID");
    auto level = [id](const Json& sciences) {
      for (const Json& one : sciences["subTech"])
        if (one["subTechId"] == id) return one["subTechLv"].get<int>();
      return 0;
    };
    expectMore("legion science", id, [&] {
      for (int before = level(hall()), now = before; now == before;) {
        Json answer = world_.ask(220009, {{"techId", id}, {"power", gold}});
        if (answer["rs"] == 0) {
          now = level(answer["techInfo"]);
        } else {
          world_.beginDay();
        }
      }
    });
  }

  for (Row talent : ConfigDataManager::table(ConfigData::WarBookTalent)) {
    expectMore("war book", talent.num("ID"), [&] {
      Json& all = player_.part(TALENTS);
      for (Json& one : all) {
        if (one["talentId"] == talent.num("ID"))
          return void(one.update({{"talentLv", one["talentLv"].get<int>() + 1}, {"talentState", 0}}));
      }
      all.push_back({{"talentId", talent.num("ID")}, {"talentLv", 1}, {"talentState", 0}});
    });
  }
  for (const auto& [id, hero] : std::map(player_.holdings.all(Kind::Hero))) {
    for (size_t i = 0; hero.value("heroPosition", 0) != 0 && i < hero["strategicsInfo"].size(); ++i) {
      if (Json level = hero["strategicsInfo"][i]["strategicsLv"]; level < 10) {
        expectMore("art", hero["strategicsInfo"][i]["strategicsId"], [&] {
          (*player_.holdings.change(Kind::Hero, id))["strategicsInfo"][i]["strategicsLv"] = level.get<int>() + 1;
        });
      }
    }
  }
  for (const auto& [id, piece] : std::map(player_.holdings.all(Kind::General))) {
    if (piece.value("position", 0) != 0 && EquipProxy::getLevelRow(piece["quality"], piece["level"].get<int>() + 1)) {
      expectMore("piece", int(id),
                 [&] { (*player_.holdings.change(Kind::General, id))["level"] = piece["level"].get<int>() + 1; });
    }
  }
}

// Beside each text that promises something stands the number, and some rule reads what it raises.
TEST_F(StrengthTest, whatATextPromisesIsANumberThatARuleReads) {
  constexpr int ofRank = 94, ofBattles = 85;  // numbers that these tables have for other attributes
  const std::regex promised("([0-9.]+)%|提高([0-9.]+)|#([0-9.]+)#");
  const std::regex number("[0-9]+");
  std::set<int> raised;
  for (auto [table, text, gives] : {std::tuple{ConfigData::HeroGiftConfig, "info", "effect"},
                                    {ConfigData::CounsellorSkillConfig, "info", "effect"},
                                    {ConfigData::StrategicsLvConfig, "info", "property"},
                                    {ConfigData::WarBookUpgrade, "info", "armProperty"}}) {
    for (Row row : ConfigDataManager::table(table)) {
      const std::string words(row.text(text)), cells(row.text(gives));
      std::vector<int> numbers;
      for (std::sregex_iterator one(cells.begin(), cells.end(), number), end; one != end; ++one)
        numbers.push_back(std::stoi(one->str()));
      int promises = 0;
      for (std::sregex_iterator one(words.begin(), words.end(), promised), end; one != end; ++one, ++promises) {
        double value = std::stod((*one)[1].str() + (*one)[2].str() + (*one)[3].str());
        EXPECT_TRUE(std::ranges::count(numbers, std::lround(value)) ||
                    std::ranges::count(numbers, std::lround(value * 100)))
            << row.place() << ' ' << words;
      }
      EXPECT_GT(promises, 0) << row.place();
      if (numbers.size() == 2) raised.insert(numbers[0]);
      for (size_t i = 2; i + 1 < numbers.size(); i += 4) raised.insert(numbers[i]);
    }
  }
  for (Row rank : ConfigDataManager::table(ConfigData::MilitaryRankConfig))
    for (const AttrCell& gives : rank.cells<AttrCell>("activeadd")) raised.insert(gives.id);
  EXPECT_GT(raised.size(), 15);

  int extra = 0;
  player_.sources.push_back([&extra](Player::Bonuses& sum) {
    if (extra != 0) sum[extra == ofBattles ? UntoldPower::BATTLE_EXPERIENCE : extra] += 2000;
  });
  const Json usual = measure();
  for (int attribute : raised) {
    // Other tests tell what ranks, fast advisers and the arts of heroes do.
    if (attribute == ofRank || attribute == SoldierDefine::POWER_speedRate ||
        attribute == SoldierDefine::POWER_extraHp || attribute == SoldierDefine::POWER_extraAtk)
      continue;
    extra = attribute;
    EXPECT_NE(measure(), usual) << attribute;
  }
}

TEST_F(StrengthTest, hisRankMakesTheChestsOfHisExploitsWorthMore) {
  auto more = [this] { return player_.attr(Power::POWER_exploitsAdd); };
  int64_t before = more();
  player_.add(Power::POWER_tael, 1'000'000'000);
  player_.add(Power::POWER_level, 80 - player_.attr(Power::POWER_level));
  EXPECT_EQ(ask(20001)["rs"], 0);
  EXPECT_EQ(more(), before + 6);
}

TEST_F(StrengthTest, someAdvisersMarchFaster) {
  auto timeUnder = [this](bool isFast) {
    constexpr int usual = 1000;
    Json slots = team();
    for (Row kind : ConfigDataManager::table(ConfigData::CounsellorConfig)) {
      if ((ConsigliereProxy::getMarchTime(usual, kind.num("ID"), 0) < usual) == isFast)
        slots[0]["typeid"] = kind.num("ID");
    }
    EXPECT_EQ(ask(80001, {{"team", slots}, {"x", 124}, {"y", 47}, {"force", 1}})["rs"], 0);
    return player_.part(MARCHES).back()["totalTime"].get<int>();
  };
  int slow = timeUnder(false);
  EXPECT_LT(timeUnder(true), slow);
}

// The general and the heroes of a post change how often its men strike critically, evade and are hit.
TEST_F(StrengthTest, whatAPostWearsChangesItsChances) {
  auto criticalOf = [this] {
    int sum = 0;
    for (int men = 900; men < 1000; men += 5) {
      sum += fight({BattleType::level,
                    0,
                    armyAsListed(player_, fullTeam(204, men)),
                    {.name = "流寇", .troops = {{1, 105, 3000}, {2, 205, 3000}, {4, 405, 3000}}}})
                 .report()["battle"]["critPercent"]
                 .get<int>();
    }
    return sum / 20;
  };
  int dressed = criticalOf();
  for (int kind : {int(Kind::Hero), int(Kind::HeroTreasure), int(Kind::General)}) {
    for (const auto& [id, one] : std::map(player_.holdings.all(kind))) {
      (*player_.holdings.change(kind, id))[kind == Kind::Hero           ? "heroPosition"
                                           : kind == Kind::HeroTreasure ? "postId"
                                                                        : "position"] = 0;
    }
  }
  EXPECT_GT(dressed, criticalOf() + 8);
}

TEST_F(StrengthTest, boostsOfOneAttributeAddUpEachToItsEnd) {
  auto yield = [this] { return player_.attr(Power::POWER_wood_Yield); };
  int64_t usual = yield();
  player_.boost({.item = 3161, .attribute = Power::NOR_POWER_woodyield, .value = 100}, 3600);
  int64_t doubled = yield();
  player_.boost({.item = 3085, .attribute = Power::NOR_POWER_woodyield, .value = 20}, 3 * 3600);
  int64_t most = yield();
  EXPECT_GT(doubled, usual);
  EXPECT_GT(most, doubled);

  // A player who comes back late gets what each boost gave as long as it lasted.
  player_.add(Power::POWER_wood, -player_.attr(Power::POWER_wood));
  Clock::step(2 * 3600);
  player_.settle(Clock::now());
  EXPECT_NEAR(double(player_.attr(Power::POWER_wood)), double(most + yield()), 2);
  EXPECT_EQ(yield() - usual, most - doubled);
  Clock::step(2 * 3600);
  player_.settle(Clock::now());
  EXPECT_EQ(yield(), usual);
}

// "资源生产加快30%": sciences raise the basic yields, and a festival all that they have come to.
TEST_F(StrengthTest, aFestivalSpeedsUpWhatTheSciencesHaveRaised) {
  constexpr int more = 30, timber = 7;
  for (int level = 0; level < 10; ++level) player_.learn(timber);
  const double usual = double(player_.attr(Power::POWER_wood_Yield));
  const double speed = 100 + double(player_.attr(Power::NOR_POWER_cityspeedrate));
  player_.boost({.item = 3191, .attribute = Power::NOR_POWER_cityspeedrate, .value = more}, 3600);
  EXPECT_NEAR(double(player_.attr(Power::POWER_wood_Yield)), usual * (speed + more) / speed, 2);
}

TEST_F(StrengthTest, aTeamIsOnTheRoadWhatItWasWhenItWasFormed) {
  Army formed = playersArmy(world_, team());
  ASSERT_EQ(ask(80001, {{"team", team()}, {"x", 124}, {"y", 47}, {"force", 1}})["rs"], 0);
  Json login = ask(LOGIN_SNAPSHOT, Json::object());
  for (const Json& sent : login["list"]) {
    if (sent["x"] != 124 || sent["y"] != 47) continue;
    Army marching = armyAsListed(player_, sent["fightInfos"]);
    EXPECT_EQ(sent["initiative"], formed.initiative);
    EXPECT_EQ(marching.adviser, 517);
    EXPECT_EQ(powerOf(marching), powerOf(formed));
    EXPECT_EQ(marching.troops[0].heroId, formed.troops[0].heroId);
    return;
  }
  FAIL() << "nobody is on the road";
}

}  // namespace
