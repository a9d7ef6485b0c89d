// Draws of equipment against the stand-in server.
#include "game/proxy/city/city_test.h"
#include "game/proxy/gear/equip_proxy.h"
#include "game/proxy/gear/lottery_proxy.h"

namespace {

class LotteryTest : public CityTest {
 protected:
  LotteryProxy& lottery_ = proxy<LotteryProxy>();
};

TEST_F(LotteryTest, theFirstDrawIsFreeAndTheNextOnesCostGold) {
  constexpr int cheapest = 1, second = 2, dearest = 3;  // kinds of draws
  logIn();
  EXPECT_FALSE(lottery_.getInfo(cheapest));
  lottery_.askInfos();
  passTime(0.2);
  ASSERT_TRUE(lottery_.getInfo(cheapest));
  EXPECT_EQ(lottery_.getInfo(cheapest)->freeTimes, 1);

  const size_t piecesBefore = proxy<EquipProxy>().getEquipAllHome().size();
  const int64_t goldBefore = attribute(Power::POWER_gold);
  EventCounter drawn(AppEvent::PROXY_BUY_LOTTERY);
  EXPECT_TRUE(lottery_.draw(cheapest));
  EXPECT_FALSE(lottery_.draw(cheapest)) << "the second draw would cost gold";
  passTime(0.2);
  EXPECT_EQ(drawn.last.equips.size(), 1);
  EXPECT_EQ(attribute(Power::POWER_gold), goldBefore);
  EXPECT_EQ(lottery_.getInfo(cheapest)->freeTimes, 0);
  EXPECT_NEAR(double(lottery_.getTimeLeft(cheapest)), 600, 2);

  logIn();
  passTime(0.2);
  EXPECT_NEAR(double(lottery_.getTimeLeft(cheapest)), 600, 2) << "after a new login the times are told anew";

  const int cost = lottery_.getInfo(dearest)->cost;
  EXPECT_TRUE(lottery_.draw(LotteryProxy::NINE));
  passTime(0.2);
  EXPECT_EQ(drawn.last.equips.size(), 9);
  EXPECT_EQ(ui_->animations.back().rewards.size(), 9) << "no screen shows the pieces, so they fly into the bag";
  EXPECT_EQ(attribute(Power::POWER_gold), goldBefore - 9 * cost);
  EXPECT_EQ(proxy<EquipProxy>().getEquipAllHome().size(), piecesBefore + 10);

  EXPECT_TRUE(lottery_.draw(LotteryProxy::NINE));
  passTime(0.2);
  EXPECT_EQ(drawn.times, 2) << "the player can't pay for nine more";
  EXPECT_TRUE(lottery_.draw(second)) << "after a refusal the next request can go";

  passTime(601);
  EXPECT_EQ(lottery_.getInfo(cheapest)->freeTimes, 1) << "the client asks the server when the time is over";
}

TEST_F(LotteryTest, eachPieceOfTheBestComesInTurn) {
  constexpr int best = 5;                      // quality
  constexpr int drawsToBest = 10, atOnce = 9;  // each tenth draw is sure to bring a piece of this quality
  std::set<int> missing;
  for (Row piece : ConfigDataManager::filter(ConfigData::WarriorsConfig, {{"quality", best}}))
    if (piece.num("upproperty") > 0) missing.insert(piece.num("ID"));

  const int times = int(missing.size()) * drawsToBest / atOnce + 1;
  logIn();
  server_.give({{GamePowerConfig::Resource, Power::POWER_EQUIPCOUNT, times * atOnce},
                {GamePowerConfig::Resource, Power::POWER_gold, 1'000'000}});
  lottery_.askInfos();
  passTime(0.2);

  EventCounter drawn(AppEvent::PROXY_BUY_LOTTERY);
  for (int i = 0; i < times; ++i) {
    EXPECT_TRUE(lottery_.draw(LotteryProxy::NINE));
    passTime(0.2);
    for (int piece : drawn.last.equips) missing.erase(piece);
  }
  EXPECT_EQ(drawn.times, times);
  EXPECT_THAT(missing, testing::IsEmpty());
}

}  // namespace
