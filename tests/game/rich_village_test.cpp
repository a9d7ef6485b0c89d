#include "game/rich_village.h"

#include <gtest/gtest.h>

#include "game/game_power_config.h"

namespace {

TEST(RichManor, settingsLeadToPricesPrizesAndGoods) {
  Row manor = RichManor::getRichManorInfo(1);
  ASSERT_TRUE(manor);
  EXPECT_FALSE(RichManor::getRichManorInfo(99));
  int64_t before = 0;
  for (int change = 0; change <= manor.num("changeLimit"); ++change) {
    Row price = RichManor::getRichManorPriceInfo(manor.num("priceID"), change);
    ASSERT_EQ(price.cells<RewardItem>("itemCost").size(), 1u) << change;
    EXPECT_GT(price.cells<RewardItem>("itemCost")[0].num, before) << change;
    before = price.cells<RewardItem>("itemCost")[0].num;
  }
  for (int sixes = 1; sixes <= 6; ++sixes)
    EXPECT_FALSE(
        RichManor::getRichManorRewardInfo(manor.num("rewardGroup"), sixes).cells<RewardItem>("reward").empty());
  auto goods = RichManor::getRichManorChangeInfo(manor.num("exchangeID"));
  ASSERT_EQ(goods.size(), 3u);
  EXPECT_TRUE(RichManor::isTimeLimit(goods[0]));
  EXPECT_FALSE(RichManor::isTimeLimit(goods[2]));
}

}  // namespace
