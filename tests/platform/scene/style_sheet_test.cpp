#include "platform/scene/paint/style_sheet.h"

#include <gmock/gmock.h>

#include "platform/core/files.h"
#include "platform/scene/texture.h"

using testing::ElementsAre;

namespace paint {
namespace {

std::string withStarsReplaced(std::string name, const std::string& by) {
  for (size_t star = name.find('*'); star != name.npos; star = name.find('*')) name.replace(star, 1, by);
  return name;
}

// Paints the picture small, which is enough to see whether it can be painted at all.
Image paintSmall(const Style& style) {
  const float longerSide = std::max(style.options.w(), style.options.h());
  return paintPicture(style, std::min(1.f, 120 / longerSide));
}

TEST(StyleSheet, theFirstLineThatFitsCounts) {
  const StyleSheet sheet(
      "images/group/\n"
      "  gold      20x30  thing gold   # a comment\n"
      "  a_*_*     40x40  seal red *x*\n"
      "  *         50x60  icon *\n");
  EXPECT_EQ(sheet.find("images/group/gold.png")->options.size, (Size{20, 30}));
  EXPECT_EQ(sheet.find("images/group/gold2.pvr.ccz")->options.size, (Size{50, 60}));
  EXPECT_THAT(sheet.find("images/group/a_12_7.png")->options.words, ElementsAre("red", "12x7"));
  EXPECT_FALSE(sheet.find("images/other/gold.png"));
}

TEST(StyleSheet, saysWhatIsWrongInWhichLine) {
  std::vector<std::string> faults;
  const StyleSheet sheet(
      "  lost  9x9 seal\nimages/x/\n  a  9y9  seal\n  c  9x99999  seal\n  b  9x9  seel\n\nimages/y more\n"
      "  d  9x9  thing bucket\n  e  9x9  seal rde round hamer\n",
      &faults);
  EXPECT_THAT(faults, ElementsAre("1: a picture outside of a folder", "3: no size: a", "4: no size: c",
                                  "5: no such look: b seel", "7: not a folder: images/y", "7: not a folder: more",
                                  "8: no such word: d bucket", "9: no such word: e rde", "9: no such word: e hamer"));
}

// A word that a look doesn't know leaves its picture empty.
TEST(StyleSheet, everyPictureOfTheClientShowsSomething) {
  std::vector<std::string> faults;
  const StyleSheet sheet(Files::read("ui/styles.txt"), &faults);
  EXPECT_THAT(faults, ElementsAre());
  ASSERT_GT(sheet.names().size(), 500u);

  for (const std::string& pattern : sheet.names()) {
    const std::string name = withStarsReplaced(pattern, pattern.ends_with("thing_*") ? "gold" : "1");
    auto style = sheet.find(name);
    ASSERT_TRUE(style) << name;
    if (style->look->name == "nothing") continue;

    const Image image = paintSmall(*style);
    uint32_t greatestOpacity = 0;
    for (int i = 0; i < image.width * image.height; ++i)
      greatestOpacity = std::max(greatestOpacity, image.pixels[size_t(i)] >> 24);
    EXPECT_GT(greatestOpacity, 30u) << name;
  }
}

TEST(StyleSheet, aThingThatNobodyCanDrawIsNoPicture) {
  const StyleSheet sheet("images/ui/\n  thing_*  60x60  thing *\n");
  EXPECT_TRUE(sheet.find("images/ui/thing_gold.png"));
  EXPECT_FALSE(sheet.find("images/ui/thing_bucket.png"));
}

// Servers name pictures by number, also by one that no table has.
TEST(StyleSheet, anyNumberIsPainted) {
  const StyleSheet sheet(Files::read("ui/styles.txt"));
  for (const std::string& pattern : sheet.names()) {
    if (pattern.find('*') == pattern.npos || pattern.ends_with("thing_*")) continue;

    const std::string name = withStarsReplaced(pattern, "2147483647");
    auto style = sheet.find(name);
    ASSERT_TRUE(style) << name;
    SCOPED_TRACE(name);
    paintSmall(*style);
  }
}

}  // namespace
}  // namespace paint
