#include <fmt/core.h>
#include <gtest/gtest.h>

#include "component/widget/gear/ui_resolve_preview.h"
#include "platform/core/until_restart.h"

namespace {

std::string text(const ResolvePreviewData& data) {
  std::string all;
  for (const RewardItem& one : data.gives) all += fmt::format("{}:{} ", one.typeid_, one.num);
  return all;
}

// Each kind of return is told once: first what a thing is worth, then the materials that went into it.
TEST(ResolvePreviewTest, addsUpWhatComesBack) {
  OrdnanceInfo fresh{.id = 1, .typeid_ = 1101, .type = 1, .part = 1, .quality = 2};
  OrdnanceInfo improved = fresh, dear{.id = 3, .typeid_ = 1105, .type = 1, .part = 5, .quality = 2, .strgthlv = 2};
  improved.strgthlv = 2;
  improved.remoulv = 1;
  EXPECT_EQ(text(ResolvePreviewData::ofParts({fresh})), "4018:50 4301:3 ");
  EXPECT_EQ(text(ResolvePreviewData::ofParts({improved})), "201:30100 4015:3 4016:6 4017:30 4018:1550 4301:3 ");
  EXPECT_EQ(text(ResolvePreviewData::ofParts({fresh, improved, dear})),
            "201:75320 4018:1650 4301:9 4015:3 4016:6 4017:30 ");

  std::vector<PieceInfo> pieces{{112, 3}, {128, 5}};
  EXPECT_EQ(text(ResolvePreviewData::ofPieces(pieces, ResolvePreviewData::ALL_OF_EACH)), "4018:800 ");
  EXPECT_EQ(text(ResolvePreviewData::ofPieces({pieces[0]}, ResolvePreviewData::ONE_OF_EACH)), "4018:100 ");
  EXPECT_EQ(text(ResolvePreviewData::ofTreasures({{.id = 1, .typeid_ = 101}, {.id = 2, .typeid_ = 102}})), "4321:120 ");
  EXPECT_EQ(text(ResolvePreviewData::ofFragments({{101, 4}, {103, 2}}, ResolvePreviewData::ALL_OF_EACH)), "4321:16 ");
  EXPECT_EQ(text(ResolvePreviewData::ofFragments({{101, 4}}, ResolvePreviewData::ONE_OF_EACH)), "4321:3 ");
  EXPECT_EQ(text(ResolvePreviewData::ofFragments({}, ResolvePreviewData::ALL_OF_EACH)), "");
  resetServices();
}

}  // namespace
