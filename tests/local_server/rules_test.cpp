// The rules alone, on a small city: a residence and barracks of level 3, an academy, and fields of levels 1 and 2.
#include <gmock/gmock.h>

#include "game/error_code_define.h"
#include "game/player_power_define.h"
#include "local_server/city.h"
#include "platform/core/clock.h"
#include "platform/core/fault.h"
#include "platform/core/until_restart.h"
#include "server/message_json.h"

namespace {

using namespace local;
using testing::ElementsAre;
using Codes = ErrorCodeDefine;
using Kind = GamePowerConfig;
using Power = PlayerPowerDefine;
using Types = BuildingTypeConfig;

constexpr BuildingPos kResidence{Types::COMMAND, 1}, kBarracks{Types::BARRACK, 2}, kAcademy{Types::SCIENCE, 12};
constexpr BuildingPos kDrillGround{Types::REFORM, 4}, kWorkshop{Types::MAKE, 11};
constexpr BuildingPos kIronMine{3, 8}, kLumberCamp{4, 9}, kQuarry{5, 10};  // the quarry isn't built yet

constexpr int kInfantry = 101, kInfantryGrade2 = 102;
constexpr int kTenMinutes = 3135;  // off an upgrade
constexpr int kIronBoost = 3031, kArtManual = 4012;

class RulesTest : public testing::Test {
 protected:
  RulesTest() {
    GameConfig::run().serverTime = 1'700'000'000;
    Json attributes = Json::array();
    auto give = [&](int id, int value) { attributes.push_back({{"typeid", id}, {"value", value}}); };
    for (int id = Power::POWER_tael; id <= Power::POWER_food; ++id) give(id, 10000);
    give(Power::POWER_gold, 1000);
    give(Power::POWER_buildsize, 2);
    give(Power::POWER_level, 1);
    give(Power::POWER_prestigeLevel, 1);

    const Json buildings = Json::parse(R"([
      {"buildingType": 1, "index": 1, "level": 3},
      {"buildingType": 9, "index": 2, "level": 3},
      {"buildingType": 8, "index": 12, "level": 1, "technologyInfos": [{"typeid": 2, "level": 1}]},
      {"buildingType": 3, "index": 8, "level": 2},
      {"buildingType": 4, "index": 9, "level": 1},
      {"buildingType": 6, "index": 2, "level": 1}
    ])");
    const Json snapshot{{"actorInfo", {{"attrInfos", attributes}}}, {"buildingInfos", buildings}};
    city_.load(fromJson(Schemas::typeName(NetChannel::LOGIN_SNAPSHOT, Way::S2C), snapshot));
  }
  ~RulesTest() override {
    resetServices();
    EXPECT_THAT(takeFaults(), testing::IsEmpty());
  }

  void passTime(int64_t seconds) {
    GameConfig::run().serverTime += double(seconds);
    city_.settle();
  }
  void setAttribute(int id, int64_t value) { city_.amounts[{Kind::Resource, id}] = value; }
  int64_t gold() const { return city_.attr(Power::POWER_gold); }
  int64_t iron() const { return city_.attr(Power::POWER_iron); }
  int64_t soldiersOf(int kind) const { return city_.amountOf(Kind::Soldier, kind); }
  int64_t itemsOf(int kind) const { return city_.amountOf(Kind::Item, kind); }

  Site& building(BuildingPos pos) { return *city_.findBuilding(pos); }
  int64_t upgradeSecondsLeft(BuildingPos pos) { return building(pos).end - now(); }
  std::vector<int64_t> orderSecondsLeft(BuildingPos pos) {
    std::vector<int64_t> seconds;
    for (size_t i = 0; i < building(pos).orders.size(); ++i) seconds.push_back(building(pos).endOf(i) - now());
    return seconds;
  }

  City city_;
};

// ---- upgrades

TEST_F(RulesTest, anUpgradeHasItsPriceAndTakesItsTime) {
  setAttribute(Power::NOR_POWER_buildspeedrate, 30);
  setAttribute(Power::POWER_buildLevelUpDiscount, 50);
  EXPECT_EQ(upgrade(city_, kLumberCamp, PayType::RESOURCE), 0);
  EXPECT_EQ(iron(), 10000 - 6);
  EXPECT_EQ(upgradeSecondsLeft(kLumberCamp), 31);  // 40 s, 30% faster

  passTime(30);
  EXPECT_EQ(building(kLumberCamp).level, 1);
  passTime(1);
  EXPECT_EQ(building(kLumberCamp).level, 2);

  EXPECT_EQ(upgrade(city_, kLumberCamp, PayType::GOLD), 0);
  EXPECT_EQ(gold(), 999);
}

TEST_F(RulesTest, anUpgradeIsRefusedWithItsReason) {
  const struct {
    BuildingPos pos;
    int code;
  } cases[] = {
      {{3, 99}, Codes::M100001_1},    // there is no such slot
      {{5, 8}, Codes::M100001_11},    // the mine stands there
      {{3, 20}, Codes::M100001_9},    // the slot isn't open yet
      {{6, 10}, Codes::M100001_10},   // no farm may stand there
      {kAcademy, 0},                  // nothing is in the way
      {kWorkshop, Codes::M100001_9},  // not open yet
      {kQuarry, 0},
  };
  for (const auto& [pos, code] : cases)
    EXPECT_EQ(whyNotUpgrade(city_, pos, PayType::RESOURCE), code) << pos.buildingType << "_" << pos.index;

  EXPECT_EQ(whyNotUpgrade(city_, kBarracks, PayType::RESOURCE), Codes::M100001_5) << "the residence has to rise first";
  building(kIronMine).level = 9999;
  EXPECT_EQ(whyNotUpgrade(city_, kIronMine, PayType::RESOURCE), Codes::M100001_3) << "there is no higher level";
  building(kIronMine).level = 1;

  setAttribute(Power::POWER_iron, 11);
  setAttribute(Power::POWER_gold, 0);
  EXPECT_EQ(whyNotUpgrade(city_, kLumberCamp, PayType::RESOURCE), Codes::M100001_4) << "iron is short";
  EXPECT_EQ(whyNotUpgrade(city_, kLumberCamp, PayType::GOLD), Codes::M100001_8) << "gold is short";

  setAttribute(Power::POWER_iron, 10000);
  upgrade(city_, kLumberCamp, PayType::RESOURCE);
  upgrade(city_, kIronMine, PayType::RESOURCE);
  EXPECT_EQ(whyNotUpgrade(city_, kLumberCamp, PayType::RESOURCE), Codes::M100001_2) << "its upgrade runs";
  EXPECT_EQ(whyNotUpgrade(city_, kResidence, PayType::RESOURCE), Codes::M100001_6) << "both queues are busy";
  setAttribute(Power::POWER_buildingOnce, 1);  // lends a further queue
  EXPECT_EQ(whyNotUpgrade(city_, kResidence, PayType::RESOURCE), 0);
}

TEST_F(RulesTest, aCancelledBuildingLeavesItsFieldToBeCleared) {
  EXPECT_EQ(upgrade(city_, kQuarry, PayType::RESOURCE), 0);
  EXPECT_EQ(iron(), 9995);
  EXPECT_EQ(cancel(city_, kQuarry, UPGRADE), 0);
  EXPECT_EQ(iron(), 9999);  // 80% of 5
  EXPECT_EQ(cancel(city_, kQuarry, UPGRADE), Codes::M100003_2) << "no upgrade runs";

  EXPECT_EQ(building(kQuarry).level, 0);
  EXPECT_EQ(demolish(city_, kQuarry), 0);
  EXPECT_EQ(demolish(city_, kQuarry), Codes::M100005_1) << "nothing stands there";
  EXPECT_EQ(demolish(city_, kBarracks), Codes::M100005_2) << "only buildings outside the walls can be pulled down";
}

TEST_F(RulesTest, goldOrItemsSpeedAnUpgradeUp) {
  EXPECT_EQ(speedUp(city_, kResidence, UPGRADE, SpeedUp::GOLD), Codes::M100004_2) << "no upgrade runs";
  upgrade(city_, kResidence, PayType::RESOURCE);  // 1100 s, of which everyone has 300 free
  passTime(739);
  EXPECT_EQ(speedUp(city_, kResidence, UPGRADE, SpeedUp::GOLD), 0);
  EXPECT_EQ(gold(), 1000 - 2);
  EXPECT_EQ(building(kResidence).level, 4);

  constexpr int fiveMinutes = SpeedUp::ITEMS, tenMinutes = SpeedUp::ITEMS + 1;
  upgrade(city_, kIronMine, PayType::RESOURCE);  // 130 s
  building(kIronMine).end += 300;
  EXPECT_EQ(speedUp(city_, kIronMine, UPGRADE, fiveMinutes), 0);
  EXPECT_EQ(gold(), 998 - 5) << "the player had no such item, so it was bought";
  EXPECT_EQ(upgradeSecondsLeft(kIronMine), 130);
  city_.add({Kind::Item, kTenMinutes, 1});
  EXPECT_EQ(speedUp(city_, kIronMine, UPGRADE, tenMinutes), 0);
  EXPECT_EQ(itemsOf(kTenMinutes), 0);
  EXPECT_EQ(building(kIronMine).level, 3);

  upgrade(city_, kLumberCamp, PayType::RESOURCE);
  for (int unknown : {0, -5, 99}) EXPECT_EQ(speedUp(city_, kLumberCamp, UPGRADE, unknown), Codes::M100004_5);
}

// ---- production

TEST_F(RulesTest, aBuildingMakesOneOrderAfterTheOther) {
  constexpr int ironForOne = 180;
  setAttribute(Power::POWER_vipLevel, 3);             // three orders at once
  setAttribute(Power::NOR_POWER_armproductrate, 48);  // percent faster, and the barracks add 2
  for (int num : {10, 15, 20}) EXPECT_EQ(produce(city_, kBarracks, kInfantry, num), 0);
  EXPECT_EQ(produce(city_, kBarracks, kInfantry, 1), Codes::M100006_4) << "the queue is full";
  EXPECT_EQ(iron(), 10000 - 45 * ironForOne);
  EXPECT_THAT(orderSecondsLeft(kBarracks),
              ElementsAre(20, 50, 90));  // a man takes 2 s / 1.5, which is rounded up to 2 s

  constexpr int second = 2, third = 3, fourth = 4;  // orders, by their numbers
  EXPECT_EQ(cancel(city_, kBarracks, second), 0);
  EXPECT_EQ(iron(), 10000 - 45 * ironForOne + 15 * ironForOne * 80 / 100);
  EXPECT_THAT(orderSecondsLeft(kBarracks), ElementsAre(20, 60));

  EXPECT_EQ(produce(city_, kBarracks, kInfantry, 5), 0);
  EXPECT_EQ(speedUp(city_, kBarracks, third, SpeedUp::GOLD), 0);
  EXPECT_EQ(gold(), 999);
  EXPECT_THAT(orderSecondsLeft(kBarracks), ElementsAre(20, 20, 30)) << "it ends with the order before it";

  passTime(20);
  EXPECT_EQ(soldiersOf(kInfantry), 30);
  EXPECT_THAT(orderSecondsLeft(kBarracks), ElementsAre(10));
  EXPECT_EQ(speedUp(city_, kBarracks, fourth, SpeedUp::ITEMS), 0);  // an item saves no more time than there is left
  EXPECT_EQ(soldiersOf(kInfantry), 35);

  EXPECT_EQ(produce(city_, kBarracks, kInfantry, 1), 0);
  EXPECT_EQ(building(kBarracks).orders[0].number, 1);
}

TEST_F(RulesTest, sciencesBetterSoldiersAndItemsAreMadeOfWhatTheyNeed) {
  constexpr int science = 2, resourceScience = 14;
  building(kAcademy).level = 5;
  setAttribute(Power::POWER_prestigeLevel, 0);
  EXPECT_EQ(produce(city_, kAcademy, science, 1), Codes::M100006_19) << "the prestige is too low";
  setAttribute(Power::POWER_prestigeLevel, 9);
  EXPECT_EQ(produce(city_, kAcademy, science, 1), 0);
  EXPECT_EQ(produce(city_, kAcademy, science, 1), Codes::M100006_26) << "the science is in research";
  passTime(100'000);
  EXPECT_EQ(city_.scienceLevel(science), 2);

  setAttribute(Power::POWER_519, 16);
  EXPECT_EQ(orderPrice(city_, Types::SCIENCE, resourceScience)[0].num, 250);  // of 290: a saving is rounded down

  *city_.siteAt(kDrillGround) = {kDrillGround.buildingType, kDrillGround.index, 1};
  *city_.siteAt(kWorkshop) = {kWorkshop.buildingType, kWorkshop.index, 1};
  building(kBarracks).level = 13;
  setAttribute(Power::POWER_level, 5);
  city_.add({Kind::Soldier, kInfantry, 12});
  EXPECT_EQ(produce(city_, kDrillGround, kInfantryGrade2, 13), Codes::M100006_15) << "there are only 12 to reform";
  EXPECT_EQ(produce(city_, kDrillGround, kInfantryGrade2, 2), 0);
  city_.add({Kind::Item, kArtManual, 3});
  EXPECT_EQ(produce(city_, kWorkshop, kIronBoost, 1), 0);

  passTime(100'000);
  EXPECT_EQ(soldiersOf(kInfantry), 10);
  EXPECT_EQ(soldiersOf(kInfantryGrade2), 2);
  EXPECT_EQ(itemsOf(kIronBoost), 1);
  EXPECT_EQ(itemsOf(kArtManual), 2);
}

TEST_F(RulesTest, anOrderThatMakesNoSenseIsRefusedAndCostsNothing) {
  const City before = city_;
  const struct {
    BuildingPos pos;
    int product, num, code;
  } cases[] = {
      {kBarracks, kInfantry, 0, Codes::M100006_1},
      {kBarracks, kInfantry, -5, Codes::M100006_1},
      {kBarracks, kInfantry, 10001, Codes::M100006_1},    // too many at once
      {kBarracks, kInfantry, 1000, Codes::M100006_2},     // iron is short
      {kBarracks, kInfantryGrade2, 1, Codes::M100006_6},  // the barracks' level is too low
      {kBarracks, 999, 1, Codes::M100006_8},              // there is no such product
      {kAcademy, 99, 1, Codes::M100006_8},
      {kAcademy, 7, 1, Codes::M100006_18},           // the academy's level is too low
      {kWorkshop, kIronBoost, 1, Codes::M100006_8},  // not built yet
      {kDrillGround, 999, 1, Codes::M100006_14},
      {kIronMine, kInfantry, 1, Codes::M100006_8},
      {{Types::BARRACK, 77}, kInfantry, 1, Codes::M100006_8},
  };
  for (const auto& [pos, product, num, code] : cases)
    EXPECT_EQ(produce(city_, pos, product, num), code) << pos.buildingType << " " << product << " " << num;
  EXPECT_EQ(city_.amounts, before.amounts);
}

// ---- queues, automatic building

TEST_F(RulesTest, eachBuildQueueCostsMoreUpToTheLimitOfTheVipLevel) {
  EXPECT_EQ(offerQueue(city_), NEEDS_VIP);
  setAttribute(Power::POWER_vipLevel, 4);  // allows four queues
  EXPECT_EQ(offerQueue(city_), 98);
  EXPECT_EQ(buyQueue(city_), 0);
  EXPECT_EQ(offerQueue(city_), 196);

  setAttribute(Power::POWER_gold, 195);
  EXPECT_EQ(buyQueue(city_), GOLD_IS_SHORT);

  setAttribute(Power::POWER_buildsize, 4);
  EXPECT_EQ(offerQueue(city_), NEEDS_VIP);
  setAttribute(Power::POWER_buildsize, 7);
  EXPECT_EQ(offerQueue(city_), ALL_OWNED);
}

TEST_F(RulesTest, automaticBuildingKeepsItsTimeWhileItIsOff) {
  constexpr bool on = true, off = false;
  constexpr int64_t bought = 4 * 3600;
  EXPECT_EQ(switchAutoBuild(city_, on), Codes::M100012_1) << "there is no time for it";
  EXPECT_EQ(buyAutoBuild(city_), 0);
  EXPECT_EQ(buyAutoBuild(city_), 0);
  EXPECT_EQ(city_.autoBuild.end, now() + 2 * bought) << "a second purchase goes on from the end of the first";

  passTime(100);
  EXPECT_EQ(switchAutoBuild(city_, off), 0);
  passTime(5000);
  EXPECT_FALSE(city_.isAutoBuildOn());
  EXPECT_EQ(switchAutoBuild(city_, on), 0);
  EXPECT_EQ(city_.autoBuild.end, now() + 2 * bought - 100);

  setAttribute(Power::POWER_gold, 237);
  EXPECT_EQ(buyAutoBuild(city_), Codes::M100011_1) << "gold is short";
}

TEST_F(RulesTest, automaticBuildingRaisesTheLowestAndQuickestFirst) {
  EXPECT_THAT(upgradeByItself(city_),
              ElementsAre(kAcademy, kLumberCamp));  // 20 and 40 s; the farm of that level takes 60
  EXPECT_GT(upgradeSecondsLeft(kLumberCamp), 0);
  EXPECT_THAT(automaticUpgrades(city_), testing::IsEmpty());
}

// Every field built on and every queue free: the most that one step can meet.
TEST_F(RulesTest, aStepTakesLessThanAMillisecond) {
  for (Site& site : city_.sites)
    if (BuildingConfig::isField(site.type)) site = {Types::MINT + 1 + site.index % 3, site.index, 1 + site.index % 4};
  upgradeByItself(city_);  // the first step reads the tables

  const City full = city_;
  constexpr int steps = 100;
  const double before = Clock::processorTime();
  for (int i = 0; i < steps; ++i) {
    city_ = full;
    city_.settle();
    upgradeByItself(city_);
  }
  EXPECT_LT((Clock::processorTime() - before) / steps, 0.001);
}

}  // namespace
