// The rules alone, on a small city: residence 3, barracks 3, an academy, and fields of levels 1 to 3.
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
    city_.load(fromJson("M2.M20000.S2C", {{"actorInfo", {{"attrInfos", amounts}}}, {"buildingInfos", Json::parse(R"([
      {"buildingType": 1, "index": 1, "level": 3},
      {"buildingType": 9, "index": 2, "level": 3},
      {"buildingType": 8, "index": 12, "level": 1, "technologyInfos": [{"typeid": 2, "level": 1}]},
      {"buildingType": 3, "index": 8, "level": 2},
      {"buildingType": 4, "index": 9, "level": 1},
      {"buildingType": 6, "index": 2, "level": 1}
    ])")}}));
  }
  ~RulesTest() override {
    resetServices();
    EXPECT_THAT(takeFaults(), testing::IsEmpty());
  }

  void passTime(int64_t seconds) {
    GameConfig::run().serverTime += double(seconds);
    city_.settle();
  }
  void set(int attribute, int64_t value) { city_.amounts[{Kind::Resource, attribute}] = value; }
  int64_t gold() const { return city_.attr(Power::POWER_gold); }
  int64_t iron() const { return city_.attr(Power::POWER_iron); }
  int64_t soldiers(int kind) const { return city_.amountOf(Kind::Soldier, kind); }
  int64_t left(BuildingPos pos) { return city_.findBuilding(pos)->end - now(); }
  std::vector<int64_t> orderEnds(BuildingPos pos) {
    std::vector<int64_t> ends;
    const Site& building = *city_.findBuilding(pos);
    for (size_t i = 0; i < building.orders.size(); ++i) ends.push_back(building.endOf(i) - now());
    return ends;
  }

  static constexpr BuildingPos command{1, 1}, barracks{9, 2}, academy{8, 12}, ironMine{3, 8}, woods{4, 9};
  City city_;
};

// ---- upgrades

TEST_F(RulesTest, upgradesForAPriceInItsTime) {
  set(Power::NOR_POWER_buildspeedrate, 30);
  set(Power::POWER_buildLevelUpDiscount, 50);
  EXPECT_EQ(upgrade(city_, woods, WITH_RESOURCES), 0);
  EXPECT_EQ(iron(), 10000 - 6);
  EXPECT_EQ(left(woods), 31);  // 40 s, 30% faster
  passTime(30);
  EXPECT_EQ(city_.findBuilding(woods)->level, 1);
  passTime(1);
  EXPECT_EQ(city_.findBuilding(woods)->level, 2);
  EXPECT_EQ(upgrade(city_, woods, WITH_GOLD), 0);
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
    EXPECT_EQ(whyNotUpgrade(city_, pos, payType), code) << pos.buildingType << "_" << pos.index;

  // The residence has to rise first.
  EXPECT_EQ(whyNotUpgrade(city_, barracks, WITH_RESOURCES), Codes::M100001_5);
  city_.findBuilding(ironMine)->level = 9999;
  EXPECT_EQ(whyNotUpgrade(city_, ironMine, WITH_RESOURCES), Codes::M100001_3);
  city_.findBuilding(ironMine)->level = 1;
  set(Power::POWER_iron, 11);
  set(Power::POWER_gold, 0);
  EXPECT_EQ(whyNotUpgrade(city_, woods, WITH_RESOURCES), Codes::M100001_4);
  EXPECT_EQ(whyNotUpgrade(city_, woods, WITH_GOLD), Codes::M100001_8);
  set(Power::POWER_iron, 10000);
  upgrade(city_, woods, WITH_RESOURCES);
  upgrade(city_, ironMine, WITH_RESOURCES);
  EXPECT_EQ(whyNotUpgrade(city_, woods, WITH_RESOURCES), Codes::M100001_2);
  EXPECT_EQ(whyNotUpgrade(city_, command, WITH_RESOURCES), Codes::M100001_6);
  set(Power::POWER_buildingOnce, 1);  // a further queue for a time
  EXPECT_EQ(whyNotUpgrade(city_, command, WITH_RESOURCES), 0);
}

TEST_F(RulesTest, buildsCancelsAndPullsDown) {
  constexpr BuildingPos quarry{5, 10};
  EXPECT_EQ(upgrade(city_, quarry, WITH_RESOURCES), 0);
  EXPECT_EQ(iron(), 9995);
  EXPECT_EQ(cancel(city_, quarry, UPGRADE), 0);
  EXPECT_EQ(iron(), 9999);  // 80% of 5
  EXPECT_EQ(cancel(city_, quarry, UPGRADE), Codes::M100003_2);
  EXPECT_EQ(city_.findBuilding(quarry)->level, 0);
  EXPECT_EQ(demolish(city_, quarry), 0);
  EXPECT_EQ(demolish(city_, quarry), Codes::M100005_1);
  EXPECT_EQ(demolish(city_, barracks), Codes::M100005_2);
}

TEST_F(RulesTest, speedsUpForGoldAndForItems) {
  EXPECT_EQ(speedUp(city_, command, UPGRADE, 1), Codes::M100004_2);
  upgrade(city_, command, WITH_RESOURCES);  // 1100 s, of which everyone has 300 free
  passTime(739);
  EXPECT_EQ(speedUp(city_, command, UPGRADE, 1), 0);
  EXPECT_EQ(gold(), 1000 - 2);
  EXPECT_EQ(city_.findBuilding(command)->level, 4);

  upgrade(city_, ironMine, WITH_RESOURCES);  // 130 s
  city_.findBuilding(ironMine)->end += 300;
  EXPECT_EQ(speedUp(city_, ironMine, UPGRADE, 2), 0);  // five minutes, bought for 5
  EXPECT_EQ(gold(), 998 - 5);
  EXPECT_EQ(left(ironMine), 130);
  city_.add({Kind::Item, 3135, 1});
  EXPECT_EQ(speedUp(city_, ironMine, UPGRADE, 3), 0);
  EXPECT_EQ(city_.amountOf(Kind::Item, 3135), 0);
  EXPECT_EQ(city_.findBuilding(ironMine)->level, 3);

  upgrade(city_, woods, WITH_RESOURCES);
  for (int type : {0, -5, 99}) EXPECT_EQ(speedUp(city_, woods, UPGRADE, type), Codes::M100004_5);
}

// ---- production

TEST_F(RulesTest, makesOneOrderAfterTheOther) {
  set(Power::POWER_vipLevel, 3);             // three places
  set(Power::NOR_POWER_armproductrate, 48);  // and 2% of the building
  for (int num : {10, 15, 20}) EXPECT_EQ(produce(city_, barracks, 101, num), 0);
  EXPECT_EQ(produce(city_, barracks, 101, 1), Codes::M100006_4);
  EXPECT_EQ(iron(), 10000 - 45 * 180);
  EXPECT_THAT(orderEnds(barracks), ElementsAre(20, 50, 90));  // 2 s each, half as fast again: each is rounded up

  EXPECT_EQ(cancel(city_, barracks, 2), 0);
  EXPECT_EQ(iron(), 10000 - 45 * 180 + 15 * 180 * 80 / 100);
  EXPECT_THAT(orderEnds(barracks), ElementsAre(20, 60));
  EXPECT_EQ(produce(city_, barracks, 101, 5), 0);
  EXPECT_EQ(speedUp(city_, barracks, 3, 1), 0);  // then it ends with the order before it
  EXPECT_EQ(gold(), 999);
  EXPECT_THAT(orderEnds(barracks), ElementsAre(20, 20, 30));
  passTime(20);
  EXPECT_EQ(soldiers(101), 30);
  EXPECT_THAT(orderEnds(barracks), ElementsAre(10));
  EXPECT_EQ(speedUp(city_, barracks, 4, 2), 0);  // an item saves no more time than there is left
  EXPECT_EQ(soldiers(101), 35);
  EXPECT_EQ(produce(city_, barracks, 101, 1), 0);
  EXPECT_EQ(city_.findBuilding(barracks)->orders[0].number, 1);
}

TEST_F(RulesTest, researchesTrainsAnewAndMakesItems) {
  city_.findBuilding(academy)->level = 5;
  set(Power::POWER_prestigeLevel, 0);
  EXPECT_EQ(produce(city_, academy, 2, 1), Codes::M100006_19);
  set(Power::POWER_prestigeLevel, 9);
  EXPECT_EQ(produce(city_, academy, 2, 1), 0);
  EXPECT_EQ(produce(city_, academy, 2, 1), Codes::M100006_26);
  passTime(100'000);
  EXPECT_EQ(city_.scienceLevel(2), 2);
  set(Power::POWER_519, 16);
  EXPECT_EQ(orderPrice(city_, academy.buildingType, 14)[0].num, 250);  // of 290: the science saves no more than it says

  *city_.siteAt({10, 4}) = {10, 4, 1};
  *city_.siteAt({11, 11}) = {11, 11, 1};
  city_.findBuilding(barracks)->level = 13;
  set(Power::POWER_level, 5);
  city_.add({Kind::Soldier, 101, 12});
  EXPECT_EQ(produce(city_, {10, 4}, 102, 13), Codes::M100006_15);
  EXPECT_EQ(produce(city_, {10, 4}, 102, 2), 0);
  city_.add({Kind::Item, 4012, 3});
  EXPECT_EQ(produce(city_, {11, 11}, 3031, 1), 0);
  passTime(100'000);
  EXPECT_EQ(soldiers(101), 10);
  EXPECT_EQ(soldiers(102), 2);
  EXPECT_EQ(city_.amountOf(Kind::Item, 3031), 1);
  EXPECT_EQ(city_.amountOf(Kind::Item, 4012), 2);
}

TEST_F(RulesTest, takesNoOrderThatMakesNoSense) {
  const City before = city_;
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
    EXPECT_EQ(produce(city_, pos, product, num), code) << pos.buildingType << " " << product << " " << num;
  EXPECT_EQ(city_.amounts, before.amounts);
}

// ---- queues, automatic building

TEST_F(RulesTest, sellsBuildQueues) {
  EXPECT_EQ(offerQueue(city_), NEEDS_VIP);
  set(Power::POWER_vipLevel, 4);  // four queues
  EXPECT_EQ(offerQueue(city_), 98);
  EXPECT_EQ(buyQueue(city_), 0);
  EXPECT_EQ(offerQueue(city_), 196);
  set(Power::POWER_gold, 195);
  EXPECT_EQ(buyQueue(city_), GOLD_IS_SHORT);
  set(Power::POWER_buildsize, 4);
  EXPECT_EQ(offerQueue(city_), NEEDS_VIP);
  set(Power::POWER_buildsize, 7);
  EXPECT_EQ(offerQueue(city_), ALL_OWNED);
}

TEST_F(RulesTest, keepsTheTimeOfAutomaticBuildingWhileItIsOff) {
  constexpr int64_t bought = 4 * 3600;
  EXPECT_EQ(switchAutoBuild(city_, true), Codes::M100012_1);
  EXPECT_EQ(buyAutoBuild(city_), 0);
  EXPECT_EQ(buyAutoBuild(city_), 0);  // a second purchase goes on from the end of the first
  EXPECT_EQ(city_.autoBuild.end, now() + 2 * bought);
  passTime(100);
  EXPECT_EQ(switchAutoBuild(city_, false), 0);
  passTime(5000);
  EXPECT_FALSE(city_.isAutoBuildOn());
  EXPECT_EQ(switchAutoBuild(city_, true), 0);
  EXPECT_EQ(city_.autoBuild.end, now() + 2 * bought - 100);
  set(Power::POWER_gold, 237);
  EXPECT_EQ(buyAutoBuild(city_), Codes::M100011_1);
}

TEST_F(RulesTest, buildsTheLowestAndQuickestFirst) {
  EXPECT_THAT(upgradeByItself(city_), ElementsAre(academy, woods));  // 20 and 40 s; the farm of that level takes 60
  EXPECT_GT(left(woods), 0);
  EXPECT_THAT(automaticUpgrades(city_), testing::IsEmpty());
}

// Every field built on and every queue free: the most that one step can meet.
TEST_F(RulesTest, aStepTakesLessThanAMillisecond) {
  for (Site& one : city_.sites)
    if (BuildingConfig::isField(one.type)) one = {Types::MINT + 1 + one.index % 3, one.index, 1 + one.index % 4};
  upgradeByItself(city_);  // the first step reads the tables
  const City full = city_;
  constexpr int steps = 100;
  double before = Clock::processorTime();
  for (int i = 0; i < steps; ++i) {
    city_ = full;
    city_.settle();
    upgradeByItself(city_);
  }
  EXPECT_LT((Clock::processorTime() - before) / steps, 0.001);
}

}  // namespace
