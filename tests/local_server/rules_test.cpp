// The rules alone, on a small city: command building 3, barracks 3, an academy, and fields of levels 1 to 3.
#include <gmock/gmock.h>

#include "game/error_code_define.h"
#include "game/player_power_define.h"
#include "local_server/city.h"
#include "platform/core/clock.h"
#include "platform/core/fault.h"
#include "platform/core/per_run.h"
#include "server/message_json.h"

namespace {

using namespace local;
using testing::ElementsAre;
using Codes = ErrorCodeDefine;
using Kind = GamePowerConfig;
using Power = PlayerPowerDefine;
using Types = BuildingTypeConfig;

class RulesTest : public testing::Test {
 protected:
  RulesTest() {
    GameConfig::run().serverTime = 1'700'000'000;
    Json amounts = Json::array();
    for (int id = Power::POWER_tael; id <= Power::POWER_food; ++id)
      amounts.push_back({{"typeid", id}, {"value", 10000}});
    amounts.push_back({{"typeid", Power::POWER_gold}, {"value", 1000}});
    amounts.push_back({{"typeid", Power::POWER_buildsize}, {"value", 2}});
    amounts.push_back({{"typeid", Power::POWER_level}, {"value", 1}});
    amounts.push_back({{"typeid", Power::POWER_prestigeLevel}, {"value", 1}});
    city.load(fromJson("M2.M20000.S2C", {{"actorInfo", {{"attrInfos", amounts}}}, {"buildingInfos", Json::parse(R"([
      {"buildingType": 1, "index": 1, "level": 3},
      {"buildingType": 9, "index": 2, "level": 3},
      {"buildingType": 8, "index": 12, "level": 1, "technologyInfos": [{"typeid": 2, "level": 1}]},
      {"buildingType": 3, "index": 8, "level": 2},
      {"buildingType": 4, "index": 9, "level": 1},
      {"buildingType": 6, "index": 2, "level": 1}
    ])")}}));
  }
  ~RulesTest() override {
    endRun();
    EXPECT_THAT(takeFaults(), testing::IsEmpty());
  }

  void pass(int64_t seconds) {
    GameConfig::run().serverTime += double(seconds);
    city.settle();
  }
  void set(int attribute, int64_t value) { city.held[{Kind::Resource, attribute}] = value; }
  int64_t gold() const { return city.attr(Power::POWER_gold); }
  int64_t iron() const { return city.attr(Power::POWER_iron); }
  int64_t soldiers(int kind) const { return city.of(Kind::Soldier, kind); }
  int64_t left(BuildingPos pos) { return city.find(pos)->end - now(); }
  std::vector<int64_t> orderEnds(BuildingPos pos) {
    std::vector<int64_t> ends;
    const Site& building = *city.find(pos);
    for (size_t i = 0; i < building.orders.size(); ++i) ends.push_back(building.endOf(i) - now());
    return ends;
  }

  static constexpr BuildingPos command{1, 1}, barracks{9, 2}, academy{8, 12}, ironMine{3, 8}, woods{4, 9};
  City city;
};

// ---- upgrades

TEST_F(RulesTest, upgradesForAPriceInItsTime) {
  set(Power::NOR_POWER_buildspeedrate, 30);
  set(Power::POWER_buildLevelUpDiscount, 50);
  EXPECT_EQ(upgrade(city, woods, WITH_RESOURCES), 0);
  EXPECT_EQ(iron(), 10000 - 6);
  EXPECT_EQ(left(woods), 31);  // 40 s, 30% faster
  pass(30);
  EXPECT_EQ(city.find(woods)->level, 1);
  pass(1);
  EXPECT_EQ(city.find(woods)->level, 2);
  EXPECT_EQ(upgrade(city, woods, WITH_GOLD), 0);
  EXPECT_EQ(gold(), 999);
}

TEST_F(RulesTest, saysWhyItDoesNotUpgrade) {
  struct {
    BuildingPos pos;
    int payType, code;
  } cases[] = {
      {{3, 99}, WITH_RESOURCES, Codes::M100001_1},
      {{5, 8}, WITH_RESOURCES, Codes::M100001_11},
      {{3, 20}, WITH_RESOURCES, Codes::M100001_9},
      {{6, 10}, WITH_RESOURCES, Codes::M100001_10},
      {academy, WITH_RESOURCES, 0},
      {{11, 11}, WITH_RESOURCES, Codes::M100001_9},
      {{5, 10}, WITH_RESOURCES, 0},
  };
  for (const auto& [pos, payType, code] : cases)
    EXPECT_EQ(whyNotUpgrade(city, pos, payType), code) << pos.buildingType << "_" << pos.index;

  EXPECT_EQ(whyNotUpgrade(city, barracks, WITH_RESOURCES), Codes::M100001_5);  // the command building has to rise first
  city.find(ironMine)->level = 9999;
  EXPECT_EQ(whyNotUpgrade(city, ironMine, WITH_RESOURCES), Codes::M100001_3);
  city.find(ironMine)->level = 1;
  set(Power::POWER_iron, 11);
  set(Power::POWER_gold, 0);
  EXPECT_EQ(whyNotUpgrade(city, woods, WITH_RESOURCES), Codes::M100001_4);
  EXPECT_EQ(whyNotUpgrade(city, woods, WITH_GOLD), Codes::M100001_8);
  set(Power::POWER_iron, 10000);
  upgrade(city, woods, WITH_RESOURCES);
  upgrade(city, ironMine, WITH_RESOURCES);
  EXPECT_EQ(whyNotUpgrade(city, woods, WITH_RESOURCES), Codes::M100001_2);
  EXPECT_EQ(whyNotUpgrade(city, command, WITH_RESOURCES), Codes::M100001_6);
  set(Power::POWER_buildingOnce, 1);  // a further queue for a time
  EXPECT_EQ(whyNotUpgrade(city, command, WITH_RESOURCES), 0);
}

TEST_F(RulesTest, buildsCancelsAndPullsDown) {
  constexpr BuildingPos quarry{5, 10};
  EXPECT_EQ(upgrade(city, quarry, WITH_RESOURCES), 0);
  EXPECT_EQ(iron(), 9995);
  EXPECT_EQ(cancel(city, quarry, UPGRADE), 0);
  EXPECT_EQ(iron(), 9999);  // 80% of 5
  EXPECT_EQ(cancel(city, quarry, UPGRADE), Codes::M100003_2);
  EXPECT_EQ(city.find(quarry)->level, 0);
  EXPECT_EQ(demolish(city, quarry), 0);
  EXPECT_EQ(demolish(city, quarry), Codes::M100005_1);
  EXPECT_EQ(demolish(city, barracks), Codes::M100005_2);
}

TEST_F(RulesTest, speedsUpForGoldAndForItems) {
  EXPECT_EQ(speedUp(city, command, UPGRADE, 1), Codes::M100004_2);
  upgrade(city, command, WITH_RESOURCES);  // 1100 s, of which everyone has 300 free
  pass(739);
  EXPECT_EQ(speedUp(city, command, UPGRADE, 1), 0);
  EXPECT_EQ(gold(), 1000 - 2);
  EXPECT_EQ(city.find(command)->level, 4);

  upgrade(city, ironMine, WITH_RESOURCES);  // 130 s
  city.find(ironMine)->end += 300;
  EXPECT_EQ(speedUp(city, ironMine, UPGRADE, 2), 0);  // five minutes, bought for 5
  EXPECT_EQ(gold(), 998 - 5);
  EXPECT_EQ(left(ironMine), 130);
  city.add({Kind::Item, 3135, 1});
  EXPECT_EQ(speedUp(city, ironMine, UPGRADE, 3), 0);
  EXPECT_EQ(city.of(Kind::Item, 3135), 0);
  EXPECT_EQ(city.find(ironMine)->level, 3);

  upgrade(city, woods, WITH_RESOURCES);
  for (int type : {0, -5, 99}) EXPECT_EQ(speedUp(city, woods, UPGRADE, type), Codes::M100004_5);
}

// ---- production

TEST_F(RulesTest, makesOneOrderAfterTheOther) {
  set(Power::POWER_vipLevel, 3);             // three places
  set(Power::NOR_POWER_armproductrate, 48);  // and 2% of the building
  for (int num : {10, 15, 20}) EXPECT_EQ(produce(city, barracks, 101, num), 0);
  EXPECT_EQ(produce(city, barracks, 101, 1), Codes::M100006_4);
  EXPECT_EQ(iron(), 10000 - 45 * 180);
  EXPECT_THAT(orderEnds(barracks), ElementsAre(20, 50, 90));  // 2 s each, half as fast again: each is rounded up

  EXPECT_EQ(cancel(city, barracks, 2), 0);
  EXPECT_EQ(iron(), 10000 - 45 * 180 + 15 * 180 * 80 / 100);
  EXPECT_THAT(orderEnds(barracks), ElementsAre(20, 60));
  EXPECT_EQ(produce(city, barracks, 101, 5), 0);
  EXPECT_EQ(speedUp(city, barracks, 3, 1), 0);  // then it ends with the order before it
  EXPECT_EQ(gold(), 999);
  EXPECT_THAT(orderEnds(barracks), ElementsAre(20, 20, 30));
  pass(20);
  EXPECT_EQ(soldiers(101), 30);
  EXPECT_THAT(orderEnds(barracks), ElementsAre(10));
  EXPECT_EQ(speedUp(city, barracks, 4, 2), 0);  // an item saves no more time than there is left
  EXPECT_EQ(soldiers(101), 35);
  EXPECT_EQ(produce(city, barracks, 101, 1), 0);
  EXPECT_EQ(city.find(barracks)->orders[0].number, 1);
}

TEST_F(RulesTest, researchesTrainsAnewAndMakesItems) {
  city.find(academy)->level = 5;
  set(Power::POWER_prestigeLevel, 0);
  EXPECT_EQ(produce(city, academy, 2, 1), Codes::M100006_19);
  set(Power::POWER_prestigeLevel, 9);
  EXPECT_EQ(produce(city, academy, 2, 1), 0);
  EXPECT_EQ(produce(city, academy, 2, 1), Codes::M100006_26);
  pass(100'000);
  EXPECT_EQ(city.scienceLevel(2), 2);
  set(Power::POWER_519, 16);
  EXPECT_EQ(orderPrice(city, academy.buildingType, 14)[0].num, 250);  // of 290: the science saves no more than it says

  *city.at({10, 4}) = {10, 4, 1};
  *city.at({11, 11}) = {11, 11, 1};
  city.find(barracks)->level = 13;
  set(Power::POWER_level, 5);
  city.add({Kind::Soldier, 101, 12});
  EXPECT_EQ(produce(city, {10, 4}, 102, 13), Codes::M100006_15);
  EXPECT_EQ(produce(city, {10, 4}, 102, 2), 0);
  city.add({Kind::Item, 4012, 3});
  EXPECT_EQ(produce(city, {11, 11}, 3031, 1), 0);
  pass(100'000);
  EXPECT_EQ(soldiers(101), 10);
  EXPECT_EQ(soldiers(102), 2);
  EXPECT_EQ(city.of(Kind::Item, 3031), 1);
  EXPECT_EQ(city.of(Kind::Item, 4012), 2);
}

TEST_F(RulesTest, takesNoOrderThatMakesNoSense) {
  const City before = city;
  struct {
    BuildingPos pos;
    int product, num, code;
  } cases[] = {
      {barracks, 101, 0, Codes::M100006_1},     {barracks, 101, -5, Codes::M100006_1},
      {barracks, 101, 10001, Codes::M100006_1}, {barracks, 101, 1000, Codes::M100006_2},
      {barracks, 102, 1, Codes::M100006_6},     {barracks, 999, 1, Codes::M100006_8},
      {academy, 99, 1, Codes::M100006_8},       {academy, 7, 1, Codes::M100006_18},
      {{11, 11}, 3031, 1, Codes::M100006_8},    {{10, 4}, 999, 1, Codes::M100006_14},
      {ironMine, 101, 1, Codes::M100006_8},     {{9, 77}, 101, 1, Codes::M100006_8},
  };
  for (const auto& [pos, product, num, code] : cases)
    EXPECT_EQ(produce(city, pos, product, num), code) << pos.buildingType << " " << product << " " << num;
  EXPECT_EQ(city.held, before.held);
}

// ---- queues, automatic building

TEST_F(RulesTest, sellsBuildQueues) {
  EXPECT_EQ(offerQueue(city), NEEDS_VIP);
  set(Power::POWER_vipLevel, 4);  // four queues
  EXPECT_EQ(offerQueue(city), 98);
  EXPECT_EQ(buyQueue(city), 0);
  EXPECT_EQ(offerQueue(city), 196);
  set(Power::POWER_gold, 195);
  EXPECT_EQ(buyQueue(city), GOLD_IS_SHORT);
  set(Power::POWER_buildsize, 4);
  EXPECT_EQ(offerQueue(city), NEEDS_VIP);
  set(Power::POWER_buildsize, 7);
  EXPECT_EQ(offerQueue(city), ALL_OWNED);
}

TEST_F(RulesTest, keepsTheTimeOfAutomaticBuildingWhileItIsOff) {
  constexpr int64_t bought = 4 * 3600;
  EXPECT_EQ(switchAutoBuild(city, true), Codes::M100012_1);
  EXPECT_EQ(buyAutoBuild(city), 0);
  EXPECT_EQ(buyAutoBuild(city), 0);  // a second purchase goes on from the end of the first
  EXPECT_EQ(city.autoBuild.end, now() + 2 * bought);
  pass(100);
  EXPECT_EQ(switchAutoBuild(city, false), 0);
  pass(5000);
  EXPECT_FALSE(city.isAutoBuildOn());
  EXPECT_EQ(switchAutoBuild(city, true), 0);
  EXPECT_EQ(city.autoBuild.end, now() + 2 * bought - 100);
  set(Power::POWER_gold, 237);
  EXPECT_EQ(buyAutoBuild(city), Codes::M100011_1);
}

TEST_F(RulesTest, buildsTheLowestAndQuickestFirst) {
  EXPECT_THAT(upgradeByItself(city), ElementsAre(academy, woods));  // 20 and 40 s; the farm of that level takes 60
  EXPECT_GT(left(woods), 0);
  EXPECT_THAT(automaticUpgrades(city), testing::IsEmpty());
}

// Every field built on and every queue free: the most that one step can meet.
TEST_F(RulesTest, aStepTakesLessThanAMillisecond) {
  for (Site& one : city.sites)
    if (BuildingConfig::isField(one.type)) one = {Types::MINT + 1 + one.index % 3, one.index, 1 + one.index % 4};
  upgradeByItself(city);  // the first step reads the tables
  const City full = city;
  constexpr int steps = 100;
  double before = Clock::processor();
  for (int i = 0; i < steps; ++i) {
    city = full;
    city.settle();
    upgradeByItself(city);
  }
  EXPECT_LT((Clock::processor() - before) / steps, 0.001);
}

}  // namespace
