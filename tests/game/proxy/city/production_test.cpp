#include "framework/config_data_manager.h"
#include "game/proxy/army/soldier_proxy.h"
#include "game/proxy/city/city_test.h"
#include "game/proxy/city/technology_proxy.h"
#include "game/receive.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using Types = BuildingTypeConfig;

class ProductionTest : public CityTest {
 protected:
  static constexpr BuildingPos barracks{9, 2}, academy{8, 12};
  std::vector<int> orders(BuildingPos pos) const {
    std::vector<int> all;
    for (const ProductionInfo& order : city_.getBuildingInfo(pos.buildingType, pos.index)->productionInfos)
      all.push_back(order.order);
    return all;
  }
  SoldierProxy& army_ = proxy<SoldierProxy>();
  TechnologyProxy& sciences_ = proxy<TechnologyProxy>();
};

TEST_F(ProductionTest, makesOneOrderAfterTheOther) {
  logIn();
  int cavalry = army_.getSoldierCountById(201);
  EXPECT_EQ(city_.getBuildingProLineReTime(2, 1), 150);
  EXPECT_EQ(city_.getBuildingProLineReTime(2, 2), 0);  // this order waits
  passTime(151);
  EXPECT_THAT(orders(barracks), ElementsAre(2));
  EXPECT_EQ(army_.getSoldierCountById(101), 2700);
  int left = city_.getBuildingProLineReTime(2, 2);
  EXPECT_NEAR(left, city_.getBuildingProductionTime(9, 2, 201, 80), 2);
  city_.speedUpProduction(barracks, 2, {SpeedUp::GOLD});
  passTime(0.2);
  EXPECT_THAT(orders(barracks), IsEmpty());
  EXPECT_EQ(army_.getSoldierCountById(201), cavalry + 80);
}

TEST_F(ProductionTest, cancelsTheRunningOrderAndStartsTheNext) {
  logIn();
  city_.cancelProduction(barracks, 1);
  passTime(0.2);
  EXPECT_THAT(orders(barracks), ElementsAre(2));
  EXPECT_GT(city_.getBuildingProLineReTime(2, 2), 0);
  EXPECT_EQ(city_.getBuildingInfo(9, 2)->productionInfos[0].state, ProductionInfo::RUNNING) << "it can be sped up";
  EXPECT_EQ(army_.getSoldierCountById(101), 2600);
}

TEST_F(ProductionTest, theRunningOrderGoesOnWhenAWaitingOneIsCancelled) {
  logIn();
  server_.answer(280008, R"({"rs": 0, "buildingType": 9, "index": 2, "order": 2, "nextOrder": 1})");
  passTime(100);
  city_.cancelProduction(barracks, 2);
  passTime(0.2);
  EXPECT_THAT(orders(barracks), ElementsAre(1));
  EXPECT_NEAR(city_.getBuildingProLineReTime(2, 1), 50, 1) << "he would speed it up for longer than it takes";
}

TEST_F(ProductionTest, researchesAScienceByOneLevel) {
  logIn();
  EXPECT_EQ(sciences_.getTechnologyLevel(5), 4);
  city_.produce(academy, 1, 8);
  passTime(0.2);
  EXPECT_THAT(orders(academy), ElementsAre(1, 2));
  city_.speedUpProduction(academy, 1, {4, 3});  // three hours
  passTime(0.2);
  EXPECT_EQ(sciences_.getTechnologyLevel(5), 5);
  int64_t iron = attribute(Power::POWER_iron_Yield);
  city_.speedUpProduction(academy, 2, {SpeedUp::GOLD});
  passTime(0.2);
  EXPECT_EQ(sciences_.getTechnologyLevel(1), 9);
  EXPECT_GT(attribute(Power::POWER_iron_Yield), iron);
}

TEST_F(ProductionTest, countsTheBonusesOfASpeed) {
  logIn();
  int level = city_.getBuildingInfo(9, 2)->level;
  int ofBuilding = BuildingConfig::level(Types::BARRACK, level).num("producteffect");
  role_.setRoleAttrValue(Power::NOR_POWER_armproductrate, 25);
  EXPECT_EQ(city_.getProductionSpeedRate(9, 2).rate, ofBuilding + 25);
  EXPECT_EQ(city_.getProductionSpeedRate(11, 11, 3031).unitTime, 26667);  // 28800 s, 8% faster
  int plain = city_.getProductionSpeedRate(8, 12, 2).rate;
  int ofResource = city_.getProductionSpeedRate(8, 12, 1).rate;
  role_.setRoleAttrValue(Power::NOR_POWER_technologyResSpeedAdd, 30);
  EXPECT_EQ(city_.getProductionSpeedRate(8, 12, 2).rate, plain);
  EXPECT_EQ(city_.getProductionSpeedRate(8, 12, 1).rate, ofResource + 30);
}

TEST_F(ProductionTest, takesNoOrderBeyondTheQueue) {
  logIn();
  role_.setRoleAttrValue(Power::POWER_vipLevel, 0);
  EXPECT_EQ(city_.getBuildingProductionQueue(), BuildingDefine::MIN_WAITQUEUE);
  EXPECT_TRUE(city_.isQueueFull(barracks));
  city_.produce(barracks, 101, 5);
  EXPECT_THAT(ui_->messages, IsEmpty());  // the refusal is told by the building's panel
  city_.produce(academy, 1, 8);
  passTime(0.2);
  city_.produce(academy, 4, 7);
  EXPECT_EQ(awaitMessage(), "研究队列已满");
  EXPECT_EQ(takeSentCommands().size(), 1u);
}

TEST_F(ProductionTest, tellsWhatAProductNeeds) {
  logIn();
  auto condition = [&](int type, int index, int product) {
    return city_.getProductConditionResult(type, index, BuildingConfig::products(type).find(product));
  };
  EXPECT_TRUE(condition(9, 2, 101).isMet);
  EXPECT_FALSE(condition(9, 2, 103).isMet);
  EXPECT_EQ(condition(9, 2, 103).text, "兵营达到25级开放");
  EXPECT_TRUE(condition(10, 4, 102).isMet);  // by the barracks' level, not the drill ground's
  EXPECT_FALSE(condition(9, 2, 999).isMet);
  EXPECT_THAT(city_.getCanProductIdList(9), testing::Contains(102));
  EXPECT_THAT(city_.getCanProductIdList(9), testing::Not(testing::Contains(103)));
  EXPECT_THAT(city_.getCanProductIdList(7), IsEmpty());
}

TEST_F(ProductionTest, asksAgainWhenTheServerIsLate) {
  logIn();
  server_.answer(280007, R"({"rs": -2, "buildingType": 9, "index": 2, "order": 1, "remainTime": 20})");
  passTime(151);
  EXPECT_NEAR(city_.getBuildingProLineReTime(2, 1), 20, 1);
  EXPECT_THAT(orders(barracks), ElementsAre(1, 2));
  server_.answer(280007, R"({"rs": -2, "buildingType": 9, "index": 2, "order": 1, "remainTime": 0})");
  passTime(20);
  server_.answerByRules(280007);
  passTime(2);
  EXPECT_THAT(orders(barracks), ElementsAre(2));
}

TEST_F(ProductionTest, asksForWhatEndsWithTheLogin) {
  logIn();
  receive(LOGIN_SNAPSHOT, R"({"buildingInfos": [{"buildingType": 9, "index": 2, "level": 5, "productionInfos": [
    {"typeid": 101, "num": 5, "state": 1, "order": 1}, {"typeid": 101, "num": 5, "state": 2, "order": 2}]}]})");
  passTime(2.5);
  EXPECT_EQ(std::ranges::count(takeSentCommands(), 280007), 1);
}

TEST_F(ProductionTest, aSecondAnswerToARepeatedConfirmationIsNoNews) {
  logIn();
  server_.answer(280007, R"({"rs": -1, "buildingType": 9, "index": 2, "order": 1})");
  passTime(152);
  EXPECT_THAT(ui_->messages, IsEmpty());
  city_.speedUpProduction(barracks, 77, {SpeedUp::GOLD});  // the player has asked for this, so he is told
  passTime(0.2);
  EXPECT_EQ(ui_->messages.size(), 1u);
}

}  // namespace
