// Draws of equipment against the stand-in server.
#include "game/proxy/city/city_test.h"
#include "game/proxy/gear/equip_proxy.h"
#include "game/proxy/gear/lottery_proxy.h"

namespace {

class LotteryTest : public CityTest {
 protected:
  LotteryProxy& lottery_ = proxy<LotteryProxy>();
};

TEST_F(LotteryTest, drawsFreeThenForGold) {
  logIn();
  EXPECT_FALSE(lottery_.getInfo(1));
  lottery_.askInfos();
  passTime(0.2);
  ASSERT_TRUE(lottery_.getInfo(1));
  EXPECT_EQ(lottery_.getInfo(1)->freeTimes, 1);

  size_t held = proxy<EquipProxy>().getEquipAllHome().size();
  int64_t gold = attribute(Power::POWER_gold);
  EventCounter drawn(AppEvent::PROXY_BUY_LOTTERY);
  EXPECT_TRUE(lottery_.draw(1));
  EXPECT_FALSE(lottery_.draw(1));  // the second one would cost gold
  passTime(0.2);
  EXPECT_EQ(drawn.last.equips.size(), 1);
  EXPECT_EQ(attribute(Power::POWER_gold), gold);
  EXPECT_EQ(lottery_.getInfo(1)->freeTimes, 0);
  EXPECT_NEAR(double(lottery_.getTimeLeft(1)), 600, 2);
  logIn();  // the times are told anew over a new link
  passTime(0.2);
  EXPECT_NEAR(double(lottery_.getTimeLeft(1)), 600, 2);

  int cost = lottery_.getInfo(3)->cost;
  EXPECT_TRUE(lottery_.draw(LotteryProxy::NINE));
  passTime(0.2);
  EXPECT_EQ(drawn.last.equips.size(), 9);
  EXPECT_EQ(ui_->animations.back().rewards.size(), 9);  // no screen shows them
  EXPECT_EQ(attribute(Power::POWER_gold), gold - 9 * cost);
  EXPECT_EQ(proxy<EquipProxy>().getEquipAllHome().size(), held + 10);
  EXPECT_TRUE(lottery_.draw(LotteryProxy::NINE));  // the player can't pay for these
  passTime(0.2);
  EXPECT_EQ(drawn.times, 2);
  EXPECT_TRUE(lottery_.draw(2));

  passTime(601);  // when the time is over the server is asked without the player
  EXPECT_EQ(lottery_.getInfo(1)->freeTimes, 1);
}

TEST_F(LotteryTest, eachPieceOfTheBestComesInTurn) {
  constexpr int best = 5, sureAfter = 10, nine = 9;
  std::set<int> missing;
  for (Row piece : ConfigDataManager::filter(ConfigData::WarriorsConfig, {{"quality", best}}))
    if (piece.num("upproperty") > 0) missing.insert(piece.num("ID"));
  int times = int(missing.size()) * sureAfter / nine + 1;
  logIn();
  server_.give({{GamePowerConfig::Resource, Power::POWER_EQUIPCOUNT, times * nine},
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
