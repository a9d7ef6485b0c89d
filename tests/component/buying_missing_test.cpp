#include "component/widget/player/buying_missing.h"

#include <gtest/gtest.h>

namespace {

using Kind = GamePowerConfig;

constexpr int kStarJade = 4045, kBanner = 4047, kWoodenChest = 2048;  // rows of ItemConfig
constexpr int kZhangLiao = 16;                                        // a hero

// Texts, as TextWords numbers them.
constexpr int kQuestion = 290016;  // {}不足，是否花费{}元宝购买{}并提升兵法？
constexpr int kNotSold = 290068;   // 材料不足，且无法用元宝购买

TEST(BuyingMissing, theQuestionNamesTheGoldForWhatTheShopSells) {
  const struct {
    std::vector<RewardItem> missing;
    int64_t gold;
    std::string question;
  } cases[] = {
      {{}, 0, ""},
      {{{Kind::HeroFragment, kZhangLiao, 4}}, 0, ""},  // other heroes' pieces stand in for them
      {{{Kind::Item, kStarJade, 3}, {Kind::Item, kBanner, 2}},
       31,
       "将星玉,令旗不足，是否花费31元宝购买将星玉,令旗并提升兵法？"},
  };
  for (const auto& [missing, gold, question] : cases) {
    const Offer offer = offerForMissing({.key = {1}}, missing, kQuestion);
    EXPECT_EQ(offer.gold, gold);
    EXPECT_EQ(offer.content, question);
    EXPECT_EQ(offer.whyNot, 0) << "it isn't refused";
  }

  const std::vector<RewardItem> withAChest{{Kind::Item, kStarJade, 3}, {Kind::Item, kWoodenChest, 1}};
  EXPECT_EQ(offerForMissing({.key = {1}}, withAChest, kQuestion).whyNot, kNotSold);
}

}  // namespace
