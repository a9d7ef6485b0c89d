#include "game/rich_village.h"

#include <gtest/gtest.h>

#include "game/game_power_config.h"

namespace {

TEST(RichManor, settingsLeadToPricesPrizesAndGoods) {
  const Row manor = ConfigDataManager::find(ConfigData::RichManorConfig, {{"effectID", 1}});
  ASSERT_TRUE(manor);

  int64_t lastPrice = 0;
  for (int change = 0; change <= manor.num("changeLimit"); ++change) {
    const Row row = RichManor::getRichManorPriceInfo(manor.num("priceID"), change);
    const auto& price = row.cells<RewardItem>("itemCost");
    ASSERT_EQ(price.size(), 1u) << change;
    EXPECT_GT(price[0].num, lastPrice) << change;
    lastPrice = price[0].num;
  }

  RewardItem lastPrize;
  for (int sixes = 1; sixes <= 6; ++sixes) {
    const Row row = RichManor::getRichManorRewardInfo(manor.num("rewardGroup"), sixes);
    const auto& prize = row.cells<RewardItem>("reward");
    ASSERT_EQ(prize.size(), 1u) << sixes;
    EXPECT_GT(prize[0].num, lastPrize.num) << sixes;
    if (sixes > 1) EXPECT_EQ(prize[0].typeid_, lastPrize.typeid_) << sixes;
    lastPrize = prize[0];
  }

  const std::vector<Row> goods = RichManor::getRichManorChangeInfo(manor.num("exchangeID"));
  ASSERT_GE(goods.size(), 3u);
  for (Row offer : goods) {
    EXPECT_EQ(offer.cells<RewardItem>("itemCost").at(0).typeid_, lastPrize.typeid_)
        << "sixes don't win what " << offer.num("ID") << " costs";
  }
  EXPECT_TRUE(RichManor::isTimeLimit(goods[0]));
  EXPECT_FALSE(RichManor::isTimeLimit(goods[2]));
}

}  // namespace
