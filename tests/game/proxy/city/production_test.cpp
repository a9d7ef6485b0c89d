// What the city's buildings make: soldiers, sciences, items.
#include "game/proxy/army/soldier_proxy.h"
#include "game/proxy/city/city_test.h"
#include "game/proxy/city/technology_proxy.h"
#include "game/receive.h"

namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;
using Types = BuildingTypeConfig;

using enum BuildingProxy::Command;

// In the city of the player who logs in here, the barracks train 100 infantry in 150 seconds. After that order, which
// has the number 1, they will train 80 cavalry. The academy is at work, too.
constexpr BuildingPos kBarracks{Types::BARRACK, 2}, kAcademy{Types::SCIENCE, 12};

constexpr int kInfantry = 101, kInfantryGrade2 = 102, kInfantryGrade3 = 103, kCavalry = 201;  // kinds of soldiers
constexpr int kIronRefining = 1, kCavalryArmour = 5;                                          // sciences

class ProductionTest : public CityTest {
 protected:
  std::vector<int> ordersAt(BuildingPos pos) const {
    std::vector<int> numbers;
    for (const ProductionInfo& order : buildingAt(pos)->productionInfos) numbers.push_back(order.order);
    return numbers;
  }
  int secondsLeftAtBarracks(int order) const { return city_.getBuildingProLineReTime(kBarracks, order); }

  SoldierProxy& army_ = proxy<SoldierProxy>();
  TechnologyProxy& sciences_ = proxy<TechnologyProxy>();
};

TEST_F(ProductionTest, oneOrderIsMadeAfterTheOther) {
  logIn();
  const int cavalryBefore = army_.getSoldierCountById(kCavalry);
  EXPECT_EQ(secondsLeftAtBarracks(1), 150);
  EXPECT_EQ(secondsLeftAtBarracks(2), 0) << "this order waits";

  passTime(151);
  EXPECT_THAT(ordersAt(kBarracks), ElementsAre(2));
  EXPECT_EQ(army_.getSoldierCountById(kInfantry), 2700);
  const int secondsForCavalry = city_.getBuildingProductionTime(kBarracks, kCavalry, 80);
  EXPECT_NEAR(secondsLeftAtBarracks(2), secondsForCavalry, 2);

  city_.speedUpProduction(kBarracks, 2, {SpeedUp::GOLD});
  passTime(0.2);
  EXPECT_THAT(ordersAt(kBarracks), IsEmpty());
  EXPECT_EQ(army_.getSoldierCountById(kCavalry), cavalryBefore + 80);
}

TEST_F(ProductionTest, cancellingTheRunningOrderStartsTheNext) {
  logIn();
  city_.cancelProduction(kBarracks, 1);
  passTime(0.2);

  EXPECT_THAT(ordersAt(kBarracks), ElementsAre(2));
  EXPECT_GT(secondsLeftAtBarracks(2), 0);
  EXPECT_EQ(buildingAt(kBarracks)->productionInfos[0].state, ProductionInfo::RUNNING) << "it can be sped up";
  EXPECT_EQ(army_.getSoldierCountById(kInfantry), 2600);
}

TEST_F(ProductionTest, theRunningOrderGoesOnWhenAWaitingOneIsCancelled) {
  logIn();
  server_.answer(CANCEL_ORDER, R"({"rs": 0, "buildingType": 9, "index": 2, "order": 2, "nextOrder": 1})");
  passTime(100);

  city_.cancelProduction(kBarracks, 2);
  passTime(0.2);

  EXPECT_THAT(ordersAt(kBarracks), ElementsAre(1));
  EXPECT_NEAR(secondsLeftAtBarracks(1), 50, 1) << "with more time shown, the player would pay more to speed it up";
}

TEST_F(ProductionTest, researchRaisesAScienceByOneLevel) {
  logIn();
  EXPECT_EQ(sciences_.getTechnologyLevel(kCavalryArmour), 4);
  city_.produce(kAcademy, kIronRefining, 8);
  passTime(0.2);
  EXPECT_THAT(ordersAt(kAcademy), ElementsAre(1, 2));

  constexpr int useHoursOff = SpeedUp::ITEMS + 2;  // the third item that speeds up research takes off an hour
  city_.speedUpProduction(kAcademy, 1, {useHoursOff, 3});
  passTime(0.2);
  EXPECT_EQ(sciences_.getTechnologyLevel(kCavalryArmour), 5);

  const int64_t yieldBefore = attribute(Power::POWER_iron_Yield);
  city_.speedUpProduction(kAcademy, 2, {SpeedUp::GOLD});
  passTime(0.2);
  EXPECT_EQ(sciences_.getTechnologyLevel(kIronRefining), 9);
  EXPECT_GT(attribute(Power::POWER_iron_Yield), yieldBefore);
}

TEST_F(ProductionTest, bonusesOfBuildingAndRoleAddUpToTheSpeed) {
  constexpr BuildingPos workshop{Types::MAKE, 11};
  constexpr int moreIron = 3031;     // an item, which takes 28800 s without a bonus
  constexpr int infantryArmour = 2;  // a science
  logIn();
  auto speedOf = [this](BuildingPos pos, int product = 0) { return city_.getProductionSpeedRate(pos, product); };

  const int ofBuilding = BuildingConfig::level(Types::BARRACK, levelOf(kBarracks)).num("producteffect");
  role_.setRoleAttrValue(Power::NOR_POWER_armproductrate, 25);
  EXPECT_EQ(speedOf(kBarracks).rate, ofBuilding + 25);
  EXPECT_EQ(speedOf(workshop, moreIron).unitTime, 26667) << "8 % faster";

  const int armourBefore = speedOf(kAcademy, infantryArmour).rate;
  const int ironBefore = speedOf(kAcademy, kIronRefining).rate;
  role_.setRoleAttrValue(Power::NOR_POWER_technologyResSpeedAdd, 30);
  EXPECT_EQ(speedOf(kAcademy, infantryArmour).rate, armourBefore);
  EXPECT_EQ(speedOf(kAcademy, kIronRefining).rate, ironBefore + 30) << "this science raises a resource";
}

TEST_F(ProductionTest, aFullQueueTakesNoOrder) {
  constexpr int stoneDressing = 4;  // a science
  logIn();
  role_.setRoleAttrValue(Power::POWER_vipLevel, 0);
  EXPECT_EQ(city_.getBuildingProductionQueue(), BuildingDefine::MIN_WAITQUEUE);

  EXPECT_TRUE(city_.isQueueFull(kBarracks));
  city_.produce(kBarracks, kInfantry, 5);
  EXPECT_THAT(ui_->messages, IsEmpty()) << "the panel of the barracks tells of the refusal";

  city_.produce(kAcademy, kIronRefining, 8);
  passTime(0.2);
  city_.produce(kAcademy, stoneDressing, 7);
  EXPECT_EQ(awaitMessage(), "研究队列已满");
  EXPECT_EQ(takeSentCommands().size(), 1u);
}

TEST_F(ProductionTest, aProductIsOpenAtTheLevelThatItNeeds) {
  constexpr BuildingPos drillGround{Types::REFORM, 4};
  constexpr int unknown = 999;
  logIn();
  auto conditionOf = [this](BuildingPos pos, int product) {
    return city_.getProductConditionResult(pos, BuildingConfig::products(pos.buildingType).find(product));
  };
  EXPECT_TRUE(conditionOf(kBarracks, kInfantry).isMet);
  EXPECT_FALSE(conditionOf(kBarracks, kInfantryGrade3).isMet);
  EXPECT_EQ(conditionOf(kBarracks, kInfantryGrade3).text, "兵营达到25级开放");
  EXPECT_TRUE(conditionOf(drillGround, kInfantryGrade2).isMet) << "here the level of the barracks counts";
  EXPECT_FALSE(conditionOf(kBarracks, unknown).isMet);

  EXPECT_THAT(city_.getCanProductIdList(Types::BARRACK), Contains(kInfantryGrade2));
  EXPECT_THAT(city_.getCanProductIdList(Types::BARRACK), Not(Contains(kInfantryGrade3)));
  EXPECT_THAT(city_.getCanProductIdList(Types::WAREHOUSE), IsEmpty());
}

// ---- the server says when an order is done

TEST_F(ProductionTest, theClientAsksAgainWhenTheServerIsLate) {
  logIn();

  // By the server's clock the order isn't done yet.
  server_.answer(CONFIRM_ORDER, R"({"rs": -2, "buildingType": 9, "index": 2, "order": 1, "remainTime": 20})");
  passTime(151);
  EXPECT_NEAR(secondsLeftAtBarracks(1), 20, 1);
  EXPECT_THAT(ordersAt(kBarracks), ElementsAre(1, 2));

  // Nor is it now, though the server sees no time left.
  server_.answer(CONFIRM_ORDER, R"({"rs": -2, "buildingType": 9, "index": 2, "order": 1, "remainTime": 0})");
  passTime(20);
  server_.answerByRules(CONFIRM_ORDER);
  passTime(2);
  EXPECT_THAT(ordersAt(kBarracks), ElementsAre(2));
}

TEST_F(ProductionTest, anOrderWithoutTimeLeftAtLoginIsAskedForOnce) {
  logIn();
  receive(LOGIN_SNAPSHOT, R"({"buildingInfos": [{"buildingType": 9, "index": 2, "level": 5, "productionInfos": [
    {"typeid": 101, "num": 5, "state": 1, "order": 1}, {"typeid": 101, "num": 5, "state": 2, "order": 2}]}]})");
  passTime(2.5);
  EXPECT_EQ(std::ranges::count(takeSentCommands(), CONFIRM_ORDER), 1);
}

TEST_F(ProductionTest, onlyRefusalsOfThePlayersOwnRequestsAreShown) {
  logIn();
  server_.answer(CONFIRM_ORDER, R"({"rs": -1, "buildingType": 9, "index": 2, "order": 1})");
  passTime(152);
  EXPECT_THAT(ui_->messages, IsEmpty());

  constexpr int unknownOrder = 77;
  city_.speedUpProduction(kBarracks, unknownOrder, {SpeedUp::GOLD});
  passTime(0.2);
  EXPECT_EQ(ui_->messages.size(), 1u);
}

}  // namespace
