#include <gtest/gtest.h>

#include "component/widget/gear/ui_resolve_preview.h"
#include "game/player_power_define.h"
#include "platform/core/until_restart.h"

namespace {

constexpr int kSilver = PlayerPowerDefine::POWER_tael;
// Rows of ItemConfig.
constexpr int kSpareParts = 4015, kFineIron = 4016, kWroughtIron = 4017, kFilings = 4018;
constexpr int kSpar = 4301, kEssence = 4321;

using Counts = std::vector<std::pair<int, int64_t>>;  // by the number of the item or attribute

Counts givesOf(const ResolvePreviewData& preview) {
  Counts gives;
  for (const RewardItem& reward : preview.gives) gives.emplace_back(reward.typeid_, reward.num);
  return gives;
}

// Each kind of return is told once: first what a thing is worth, then the materials that went into it.
TEST(ResolvePreviewTest, whatComesBackIsAddedUp) {
  using Preview = ResolvePreviewData;

  const OrdnanceInfo fresh{.id = 1, .typeid_ = 1101, .type = 1, .part = 1, .quality = 2};
  OrdnanceInfo improved = fresh;
  improved.strgthlv = 2;
  improved.remoulv = 1;
  const OrdnanceInfo dear{.id = 3, .typeid_ = 1105, .type = 1, .part = 5, .quality = 2, .strgthlv = 2};
  EXPECT_EQ(givesOf(Preview::ofParts({fresh})), (Counts{{kFilings, 50}, {kSpar, 3}}));
  EXPECT_EQ(
      givesOf(Preview::ofParts({improved})),
      (Counts{{kSilver, 30100}, {kSpareParts, 3}, {kFineIron, 6}, {kWroughtIron, 30}, {kFilings, 1550}, {kSpar, 3}}));
  EXPECT_EQ(
      givesOf(Preview::ofParts({fresh, improved, dear})),
      (Counts{{kSilver, 75320}, {kFilings, 1650}, {kSpar, 9}, {kSpareParts, 3}, {kFineIron, 6}, {kWroughtIron, 30}}));

  const PieceInfo lancePieces{112, 3}, breastplatePieces{128, 5};
  EXPECT_EQ(givesOf(Preview::ofPieces({lancePieces, breastplatePieces}, Preview::ALL_OF_EACH)),
            (Counts{{kFilings, 800}}));
  EXPECT_EQ(givesOf(Preview::ofPieces({lancePieces}, Preview::ONE_OF_EACH)), (Counts{{kFilings, 100}}));

  constexpr int qinggangSword = 101, yitianSword = 102, sevenStarSabre = 103;  // rows of TreasureBaseConfig
  EXPECT_EQ(givesOf(Preview::ofTreasures({{.id = 1, .typeid_ = qinggangSword}, {.id = 2, .typeid_ = yitianSword}})),
            (Counts{{kEssence, 120}}));
  EXPECT_EQ(givesOf(Preview::ofFragments({{qinggangSword, 4}, {sevenStarSabre, 2}}, Preview::ALL_OF_EACH)),
            (Counts{{kEssence, 16}}));
  EXPECT_EQ(givesOf(Preview::ofFragments({{qinggangSword, 4}}, Preview::ONE_OF_EACH)), (Counts{{kEssence, 3}}));
  EXPECT_EQ(givesOf(Preview::ofFragments({}, Preview::ALL_OF_EACH)), Counts{});

  resetServices();
}

}  // namespace
