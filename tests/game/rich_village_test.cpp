#include "game/rich_village.h"

#include <gtest/gtest.h>

#include "game/game_power_config.h"

namespace {

TEST(RichManor, settingsLeadToPricesPrizesAndGoods) {
  Row manor = ConfigDataManager::find(ConfigData::RichManorConfig, {{"effectID", 1}});
  ASSERT_TRUE(manor);
  int64_t before = 0;
  for (int change = 0; change <= manor.num("changeLimit"); ++change) {
    Row price = RichManor::getRichManorPriceInfo(manor.num("priceID"), change);
    ASSERT_EQ(price.cells<RewardItem>("itemCost").size(), 1u) << change;
    EXPECT_GT(price.cells<RewardItem>("itemCost")[0].num, before) << change;
    before = price.cells<RewardItem>("itemCost")[0].num;
  }
  RewardItem prize;
  for (int sixes = 1; sixes <= 6; ++sixes) {
    Row won = RichManor::getRichManorRewardInfo(manor.num("rewardGroup"), sixes);
    ASSERT_EQ(won.cells<RewardItem>("reward").size(), 1u) << sixes;
    EXPECT_GT(won.cells<RewardItem>("reward")[0].num, prize.num) << sixes;
    if (sixes > 1) EXPECT_EQ(won.cells<RewardItem>("reward")[0].typeid_, prize.typeid_) << sixes;
    prize = won.cells<RewardItem>("reward")[0];
  }
  auto goods = RichManor::getRichManorChangeInfo(manor.num("exchangeID"));
  ASSERT_GE(goods.size(), 3u);
  for (Row one : goods) {
    EXPECT_EQ(one.cells<RewardItem>("itemCost").at(0).typeid_, prize.typeid_)
        << "sixes don't win what " << one.num("ID") << " costs";
  }
  EXPECT_TRUE(RichManor::isTimeLimit(goods[0]));
  EXPECT_FALSE(RichManor::isTimeLimit(goods[2]));
}

}  // namespace
