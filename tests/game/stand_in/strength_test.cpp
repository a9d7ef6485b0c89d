// What makes the player stronger or quicker on the stand-in server, and where it shows.
#include <regex>

#include "framework/config_data_manager.h"
#include "game/battle_type.h"
#include "game/proxy/army/team.h"
#include "game/proxy/gear/consigliere_proxy.h"
#include "game/proxy/gear/equip_proxy.h"
#include "game/proxy/legion/legion_donation_proxy.h"
#include "game/stand_in/stand_in_test.h"
#include "server/modules/army/men.h"
#include "server/modules/army/way.h"
#include "server/modules/city/production.h"
#include "server/modules/player/learning.h"

namespace {

using Kind = GamePowerConfig;
using Power = PlayerPowerDefine;
using Types = BuildingTypeConfig;

constexpr int kZhugeLiang = 517;  // an adviser
constexpr int kInfantryGrade4 = 104, kCavalryGrade4 = 204;
constexpr WorldTile kGoal{124, 47};  // of the player's marches

class StrengthTest : public StandInTest {
 protected:
  static Json team(int adviser = kZhugeLiang) {
    Json slots{{{"post", TeamSlot::ADVISER}, {"typeid", adviser}, {"num", 1}}};
    for (int post = 1; post <= Team::POSTS; ++post) {
      const int soldier = 100 * (1 + post % 4) + 4;  // the fourth grade of one of the four arms
      slots.push_back({{"post", post}, {"typeid", soldier}, {"num", 1000}});
    }
    return slots;
  }
  static Army bandits(int menAtEachPost) {
    return {.name = "流寇", .troops = {{1, 105, menAtEachPost}, {2, 205, menAtEachPost}, {4, 405, menAtEachPost}}};
  }
  Json march(const Json& slots) {  // returns the result: 0 is granted
    return ask(MarchProxy::ATTACK_OR_GATHER, {{"team", slots}, {"x", kGoal.x}, {"y", kGoal.y}, {"force", 1}})["rs"];
  }

  // All that the player's strength shows in. A day passes with each call.
  Json measure() {
    letConsequencesFollow();
    const Json yields = measureYields();
    const Json times = measureTimes();
    const Json fights = measureFights();
    return {yields, times, fights};
  }

  Json legionSciences() { return world_.ask(LegionDonationProxy::GET_OR_RAISE_SCIENCE, Json::object())["techInfo"]; }
  static int levelIn(const Json& sciences, int id) {
    const Json* science = sciences["subTech"].lookUp("subTechId", id);
    return science ? science->at("subTechLv").get<int>() : 0;
  }
  // The player gives gold to his legion until its sciences have risen. That takes many days: on each, only a few gifts
  // are allowed.
  void raiseLegionSciencesTo(int level) {
    constexpr int raises = 1;
    while (legionSciences()["techLv"] < level) {
      if (world_.ask(LegionDonationProxy::DONATE_TO_HALL, {{"power", Donation::GOLD}})["rs"] != 0) world_.beginDay();
      world_.ask(LegionDonationProxy::GET_OR_RAISE_SCIENCE, {{"opt", raises}});  // refused as long as it is too early
    }
  }
  void raiseLegionScience(int id) {
    const int before = levelIn(legionSciences(), id);
    int now = before;
    while (now == before) {
      const Json answer =
          world_.ask(LegionDonationProxy::DONATE_TO_SCIENCE, {{"techId", id}, {"power", Donation::GOLD}});
      if (answer["rs"] == 0) {
        now = levelIn(answer["techInfo"], id);
      } else {
        world_.beginDay();
      }
    }
  }

  void raiseTalent(int id) {
    Json& talents = player_.part(TALENTS);
    if (Json* talent = talents.lookUp("talentId", id)) {
      talent->update({{"talentLv", talent->at("talentLv").get<int>() + 1}, {"talentState", 0}});
    } else {
      talents.push_back({{"talentId", id}, {"talentLv", 1}, {"talentState", 0}});
    }
  }

 private:
  Json measureYields() {
    Json yields;
    for (int id = Power::POWER_tael_Capacity; id <= Power::POWER_warehouse_Yield; ++id)
      yields.push_back(player_.attr(id));

    const int64_t goldBefore = player_.attr(Power::POWER_gold);
    world_.beginDay();
    yields.push_back(player_.attr(Power::POWER_gold) - goldBefore);

    yields.push_back(OwnPower(player_).load(kInfantryGrade4));
    return yields;
  }
  Json measureTimes() {
    constexpr int silverMine = 1009;
    Json times;
    times.push_back(upgradeTime(player_, Types::COMMAND, 30));
    for (auto [building, product] :
         {std::pair{Types::SCIENCE, 2}, {Types::BARRACK, kInfantryGrade4}, {Types::REFORM, kInfantryGrade4}})
      times.push_back(orderTime(player_, {building, 1, 10}, {product, 1000}));
    times.push_back(marchSeconds(player_, {1, 1}));
    times.push_back(gatheringSpeed(player_, ConfigDataManager::find(ConfigData::ResourcePointConfig, silverMine), 0));
    return times;
  }
  // Against monsters, and for cities: attacked and defended.
  Json measureFights() {
    const Army own = armyAsListed(player_, team());
    const Army lord = typicalArmy(*world_.cast.byPower()[2]);
    const RewardItem experience{Kind::Resource, Power::POWER_exp, 100'000};
    Json fights;
    for (const FightOrder& order :
         {FightOrder{BattleType::level, 0, own, bandits(20'000), {experience}, {experience}},
          FightOrder{BattleType::world_def, 0, own, lord}, FightOrder{BattleType::world_def, 0, lord, own}})
      fights.push_back(fight(order).report());
    return fights;
  }
};

TEST_F(StrengthTest, everythingThatIsRaisedShowsSomewhere) {
  Json last = measure();
  auto expectEffect = [&](const std::string& what, int id, const std::function<void()>& raise) {
    raise();
    const Json now = measure();
    EXPECT_NE(now, last) << what << " " << id;
    last = now;
  };

  for (Row science : ConfigDataManager::table(ConfigData::MuseumConfig))
    expectEffect("science", science.num("ID"), [&] { player_.learn(science.num("scienceType")); });

  constexpr int artManual = 4012, withBooks = 0;
  player_.add({Kind::Item, artManual, 1'000'000});
  for (Row skill : ConfigDataManager::table(ConfigData::SkillConfig)) {
    expectEffect("skill", skill.num("ID"), [&] {
      EXPECT_EQ(ask(SkillProxy::RAISE_SKILL, {{"skillId", skill.num("ID")}, {"type", withBooks}})["rs"], 0);
    });
  }

  for (Row office : ConfigDataManager::table(ConfigData::InteriorConfig)) {
    const int post = office.num("ID");
    ask(ConsigliereProxy::RELIEVE, {{"pos", post}});
    last = measure();
    expectEffect("adviser in office", post, [&] {
      for (const auto& [id, adviser] : std::map(player_.holdings.all(Kind::Counsellor)))
        if (ask(ConsigliereProxy::APPOINT, {{"id", std::to_string(id)}, {"pos", post}})["rs"] == 0) return;
      FAIL() << "nobody is free";
    });
  }

  constexpr int lastScienceNeeds = 12;
  player_.add(Power::POWER_gold, 1'000'000'000);
  raiseLegionSciencesTo(lastScienceNeeds);
  for (Row science : ConfigDataManager::table(ConfigData::LegionScienceConfig))
    expectEffect("legion science", science.num("ID"), [&] { raiseLegionScience(science.num("ID")); });

  for (Row talent : ConfigDataManager::table(ConfigData::WarBookTalent))
    expectEffect("talent", talent.num("ID"), [&] { raiseTalent(talent.num("ID")); });

  constexpr int highestArt = 10;
  for (const auto& [id, hero] : std::map(player_.holdings.all(Kind::Hero))) {
    if (hero.value("heroPosition", 0) == 0) continue;  // he leads nobody
    for (size_t i = 0; i < hero["strategicsInfo"].size(); ++i) {
      const Json& art = hero["strategicsInfo"][i];
      const int level = art["strategicsLv"];
      if (level >= highestArt) continue;
      expectEffect("hero's art", art["strategicsId"], [&] {
        (*player_.holdings.change(Kind::Hero, id))["strategicsInfo"][i]["strategicsLv"] = level + 1;
      });
    }
  }

  for (const auto& [id, piece] : std::map(player_.holdings.all(Kind::General))) {
    const int nextLevel = piece["level"].get<int>() + 1;
    if (piece.value("position", 0) == 0 || !EquipProxy::getLevelRow(piece["quality"], nextLevel)) continue;
    expectEffect("equipment", int(id), [&] { (*player_.holdings.change(Kind::General, id))["level"] = nextLevel; });
  }
}

std::vector<int> wholeNumbersIn(const std::string& cells) {
  static const std::regex number("[0-9]+");
  std::vector<int> numbers;
  for (std::sregex_iterator found(cells.begin(), cells.end(), number), end; found != end; ++found)
    numbers.push_back(std::stoi(found->str()));
  return numbers;
}

// What a text promises: "降低3%", "提高2", "#6#".
std::vector<double> promisesIn(const std::string& text) {
  static const std::regex promise("([0-9.]+)%|提高([0-9.]+)|#([0-9.]+)#");
  std::vector<double> promises;
  for (std::sregex_iterator found(text.begin(), text.end(), promise), end; found != end; ++found)
    promises.push_back(std::stod((*found)[1].str() + (*found)[2].str() + (*found)[3].str()));
  return promises;
}

// Beside each text that promises something stands the number, and some rule reads the attribute that it raises.
TEST_F(StrengthTest, whatATextPromisesIsANumberThatARuleReads) {
  std::set<int> raised;
  for (auto [table, text, gives] : {std::tuple{ConfigData::HeroGiftConfig, "info", "effect"},
                                    {ConfigData::CounsellorSkillConfig, "info", "effect"},
                                    {ConfigData::StrategicsLvConfig, "info", "property"},
                                    {ConfigData::WarBookUpgrade, "info", "armProperty"}}) {
    for (Row row : ConfigDataManager::table(table)) {
      const std::string words(row.text(text));
      const std::vector<int> numbers = wholeNumbersIn(std::string(row.text(gives)));
      const std::vector<double> promises = promisesIn(words);
      for (double promise : promises) {
        EXPECT_TRUE(std::ranges::count(numbers, std::lround(promise)) ||
                    std::ranges::count(numbers, std::lround(promise * 100)))
            << row.place() << ' ' << words;
      }
      EXPECT_GT(promises.size(), 0) << row.place();

      // Either [attribute, value], or any number of [whom, which arm, attribute, value].
      if (numbers.size() == 2) raised.insert(numbers[0]);
      for (size_t i = 2; i + 1 < numbers.size(); i += 4) raised.insert(numbers[i]);
    }
  }
  for (Row rank : ConfigDataManager::table(ConfigData::MilitaryRankConfig))
    for (const AttrCell& gives : rank.cells<AttrCell>("activeadd")) raised.insert(gives.id);
  EXPECT_GT(raised.size(), 15);

  // These tables have numbers of their own for two attributes.
  constexpr int exploitsOfRank = 94, experienceOfBattles = 85;
  // Other tests tell what ranks, fast advisers and the arts of heroes do.
  const std::set<int> testedElsewhere{exploitsOfRank, SoldierDefine::POWER_speedRate, SoldierDefine::POWER_extraHp,
                                      SoldierDefine::POWER_extraAtk};
  int raisedNow = 0;
  player_.sources.push_back([&raisedNow](Player::Bonuses& sum) {
    if (raisedNow == 0) return;
    sum[raisedNow == experienceOfBattles ? UntoldPower::BATTLE_EXPERIENCE : raisedNow] += 2000;
  });
  const Json usual = measure();
  for (int attribute : raised) {
    if (testedElsewhere.contains(attribute)) continue;
    raisedNow = attribute;
    EXPECT_NE(measure(), usual) << attribute;
  }
}

TEST_F(StrengthTest, aHigherMilitaryRankMakesExploitsWorthMore) {
  auto percentMore = [this] { return player_.attr(Power::POWER_exploitsAdd); };
  const int64_t before = percentMore();
  player_.add(Power::POWER_tael, 1'000'000'000);
  setAttribute(Power::POWER_level, 80);
  EXPECT_EQ(ask(PromotionProxy::RAISE_MILITARY_RANK)["rs"], 0);
  EXPECT_EQ(percentMore(), before + 6);
}

TEST_F(StrengthTest, someAdvisersMakeTheirTeamFaster) {
  int slow = 0, fast = 0;  // advisers
  for (Row adviser : ConfigDataManager::table(ConfigData::CounsellorConfig)) {
    constexpr int usual = 1000;
    const int id = adviser.num("ID");
    const bool isFast = ConsigliereProxy::getMarchTime(usual, id, 0) < usual;
    (isFast ? fast : slow) = id;
  }
  auto sendUnder = [this](int adviser) {  // returns how many seconds the march takes
    EXPECT_EQ(march(team(adviser)), 0);
    return player_.part(MARCHES).back()["totalTime"].get<int>();
  };
  const int slowTime = sendUnder(slow);
  EXPECT_LT(sendUnder(fast), slowTime);
}

TEST_F(StrengthTest, heroesTreasuresAndEquipmentRaiseTheChanceOfCriticalStrikes) {
  auto averageOfCriticalStrikes = [this] {
    int sum = 0, fights = 0;
    for (int men = 900; men < 1000; men += 5) {
      const Army own = armyAsListed(player_, fullTeam(kCavalryGrade4, men));
      const FightResult result = fight({BattleType::level, 0, own, bandits(3000)});
      sum += result.report()["battle"]["critPercent"].get<int>();
      ++fights;
    }
    return sum / fights;
  };
  const int withThem = averageOfCriticalStrikes();
  auto chanceAtFirstPost = [this] {
    return armyAsListed(player_, fullTeam(kCavalryGrade4, 1)).troops[0].bonuses[Power::POWER_critRate];
  };

  // All are taken off their posts.
  for (auto [kind, post] :
       {std::pair{Kind::Hero, "heroPosition"}, {Kind::HeroTreasure, "postId"}, {Kind::General, "position"}}) {
    const int64_t before = chanceAtFirstPost();
    for (const auto& [id, record] : std::map(player_.holdings.all(kind)))
      (*player_.holdings.change(kind, id))[post] = 0;
    EXPECT_LT(chanceAtFirstPost(), before) << post;
  }
  EXPECT_GT(withThem, averageOfCriticalStrikes() + 8);
}

TEST_F(StrengthTest, boostsOfOneAttributeAddUpAndEndOneByOne) {
  constexpr int hour = 3600;
  constexpr int farmingOrder = 3161, fiveTrades = 3085;  // items
  auto yield = [this] { return player_.attr(Power::POWER_wood_Yield); };
  const int64_t usual = yield();
  player_.boost({.item = farmingOrder, .attribute = Power::NOR_POWER_woodyield, .value = 100}, hour);
  const int64_t doubled = yield();
  player_.boost({.item = fiveTrades, .attribute = Power::NOR_POWER_woodyield, .value = 20}, 3 * hour);
  const int64_t most = yield();
  EXPECT_GT(doubled, usual);
  EXPECT_GT(most, doubled);

  // A player who comes back late gets what each boost gave as long as it lasted.
  player_.add(Power::POWER_wood, -player_.attr(Power::POWER_wood));
  Clock::step(2 * hour);
  player_.settle(Clock::now());
  EXPECT_NEAR(double(player_.attr(Power::POWER_wood)), double(most + yield()), 2);
  EXPECT_EQ(yield() - usual, most - doubled);

  Clock::step(2 * hour);
  player_.settle(Clock::now());
  EXPECT_EQ(yield(), usual);
}

// "资源生产加快30%": sciences raise the basic yields, and a harvest feast all that they have come to.
TEST_F(StrengthTest, aHarvestFeastSpeedsUpWhatTheSciencesHaveRaised) {
  constexpr int harvestFeast = 3191, more = 30, timber = 7;
  for (int level = 0; level < 10; ++level) player_.learn(timber);
  const double usual = double(player_.attr(Power::POWER_wood_Yield));
  const double speed = 100 + double(player_.attr(Power::NOR_POWER_cityspeedrate));
  player_.boost({.item = harvestFeast, .attribute = Power::NOR_POWER_cityspeedrate, .value = more}, 3600);
  EXPECT_NEAR(double(player_.attr(Power::POWER_wood_Yield)), usual * (speed + more) / speed, 2);
}

TEST_F(StrengthTest, aMarchingTeamIsAsStrongAsWhenItWasFormed) {
  const Army formed = playersArmy(world_, team());
  ASSERT_EQ(march(team()), 0);

  const Json snapshot = ask(LOGIN_SNAPSHOT);
  for (const Json& sent : snapshot["list"]) {
    if (sent["x"] != kGoal.x || sent["y"] != kGoal.y) continue;
    const Army marching = armyAsListed(player_, sent["fightInfos"]);
    EXPECT_EQ(sent["initiative"], formed.initiative);
    EXPECT_EQ(sent["capacity"], int64_t(OwnPower(player_).ofTeam(formed, Heroes::LEAD)));
    EXPECT_EQ(marching.adviser, kZhugeLiang);
    EXPECT_EQ(powerOf(marching), powerOf(formed));
    EXPECT_EQ(marching.troops[0].heroId, formed.troops[0].heroId);
    return;
  }
  FAIL() << "nobody is on the road";
}

}  // namespace
