#include "component/widget/player/buying_missing.h"

#include <gtest/gtest.h>

namespace {

using Kind = GamePowerConfig;

TEST(BuyingMissing, namesTheGoldForWhatTheShopSells) {
  const struct {
    std::vector<RewardItem> missing;
    int64_t gold;
    std::string question;
    int whyNot;
  } cases[] = {
      {{}, 0, "", 0},
      {{{Kind::HeroFragment, 16, 4}}, 0, "", 0},  // pieces of a hero: others stand in for them
      {{{Kind::Item, 4045, 3}, {Kind::Item, 4047, 2}},
       31,
       "将星玉,令旗不足，是否花费31元宝购买将星玉,令旗并提升兵法？",
       0},
  };
  for (const auto& [missing, gold, question, whyNot] : cases) {
    Offer offer = offerForMissing({.key = {1}}, missing, 290016);
    EXPECT_EQ(offer.gold, gold);
    EXPECT_EQ(offer.content, question);
    EXPECT_EQ(offer.whyNot, whyNot);
  }
  EXPECT_EQ(offerForMissing({.key = {1}}, {{Kind::Item, 4045, 3}, {Kind::Item, 2048, 1}}, 290016).whyNot, 290068);
}

}  // namespace
