#include "platform/scene/text.h"

#include <gtest/gtest.h>

#include <random>

#include "platform/core/characters.h"
#include "platform/scene/count_text.h"
#include "platform/scene/font.h"
#include "platform/scene/glyph_pages.h"
#include "support/scene_test.h"

namespace {

// ---- how large a text is, and where its lines break

constexpr float kCharacterWidth = 22, kLineHeight = 29;  // in the usual size

TEST(TextSize, followsEveryChange) {
  Text text("主公");
  EXPECT_EQ(text.size(), (Size{44, 29}));
  text.setText("主公\n敌军已至");
  EXPECT_EQ(text.size(), (Size{88, 58}));
  text.setFontSize(44);
  EXPECT_EQ(text.size(), (Size{176, 116}));
  text.setText("");
  EXPECT_EQ(text.size(), (Size{0, 58}));
  EXPECT_EQ(Text::measure("主公\n敌军已至", 22), (Size{88, 58}));
}

TEST(TextSize, staysWithinTheMostItMayTake) {
  Text text("一二三四五六七八九十", 20);
  text.setMaxWidth(150);
  EXPECT_NEAR(text.width(), 150, 0.01);

  text.setMaxWidth(60);  // to fit, it would have to shrink to less than half its size, so it is cut
  EXPECT_LE(text.width(), 60);
  EXPECT_EQ(text.height(), Font::lineHeight(20));

  text.setMaxWidth(0);
  EXPECT_EQ(text.width(), 200);
}

TEST(TextSize, aBadgeGrowsWithItsNumberAndShrinksAgain) {
  auto badge = std::make_shared<Node>();
  badge->setSize(26, 26);
  auto& count = badge->add<CountText>();
  count.setFontSize(15);
  for (const char* number : {"3", "462", "12345", "7"}) {
    count.setText(number);
    count.widenBadge();
    EXPECT_EQ(badge->width(), std::max(26.f, count.width() + 12)) << number;
    EXPECT_EQ(count.x(), badge->width() / 2) << number;
  }
}

TEST(TextSize, linesBreakWhereTheyMay) {
  const struct {
    const char* text;
    float width;
    int lines;
  } cases[] = {
      {"一二三四五六", 66, 2},
      {"一二三，四五", 66, 3},           // the comma takes a character along: 一二 / 三，四 / 五
      {"一二（三四", 66, 2},             // the bracket goes with what follows
      {"一二5分三四", 66, 3},            // so does a number with its unit: 一二 / 5分三 / 四
      {"go home now", 100, 2},           // words stay whole
      {"incomprehensibilities", 60, 5},  // unless a line is too short for one
      {"一二三\n\n四", 66, 3},
      {"一二三   四", 66, 2},  // spaces hang over the edge
      {"一", 5, 1},
  };
  for (const auto& [words, width, lines] : cases) {
    Text text(words);
    text.setArea({width, 0});
    EXPECT_EQ(text.height(), float(lines) * kLineHeight) << words;
    EXPECT_EQ(text.width(), width);
  }
}

// The first character of each line, if a line holds six.
std::string lineBeginnings(std::string_view words, TextAlign align) {
  Text text{std::string(words)};
  text.setArea({6 * kCharacterWidth, 0});
  text.setAlign(align);

  std::string beginnings;
  float lineMiddle = 0;
  for (Text::CaretPlace place : text.caretPlaces()) {
    if (place.middle.y != lineMiddle) beginnings += text.text().substr(place.bytesBefore, 3);
    lineMiddle = place.middle.y;
  }
  return beginnings;
}

TEST(TextSize, aCentredSentenceDoesNotEndInASingleCharacter) {
  EXPECT_EQ(lineBeginnings("一二，三四五六？", TextAlign::Center), "一三");
  EXPECT_EQ(lineBeginnings("一二，三四五六？", TextAlign::Left), "一六");
  EXPECT_EQ(lineBeginnings("一，二三四五六七八九", TextAlign::Center), "一六") << "too much follows the comma";
  EXPECT_EQ(lineBeginnings("（二。）三四五？", TextAlign::Center), "（三") << "the bracket stays with what it closes";
}

TEST(TextSize, aFontAmongTheResourcesWins) {
  const DataFolder folder;
  Files::writeFile(folder / "ui/fonts/own.ttf",
                   Files::readFile("/usr/share/fonts/truetype/lxgw-wenkai/LXGWWenKaiMono-Regular.ttf"));
  Files::searchFirst(folder / "");

  EXPECT_NE(Text::measure("iii", 20).width, Text::measure("WWW", 20).width);
  EXPECT_EQ(Text::measure("iii", 20, "ui/fonts/own.ttf"), Text::measure("WWW", 20, "ui/fonts/own.ttf"));
}

TEST(TextCharacters, takesUtf8ApartAndMarksWhatIsBroken) {
  const std::pair<std::string_view, std::u32string> cases[] = {
      {"a中😀", U"a中😀"},
      {"\xe4\xb8", U"\xfffd\xfffd"},                        // a character that is cut off
      {"\xc0\x80", U"\xfffd\xfffd"},                        // written longer than it needs to be
      {"\xed\xa0\x80", U"\xfffd\xfffd\xfffd"},              // half of a pair
      {"\xf4\x90\x80\x80x", U"\xfffd\xfffd\xfffd\xfffdx"},  // beyond the last character
      {"\xff中", U"\xfffd中"},
  };
  for (const auto& [text, expected] : cases) {
    std::u32string taken;
    std::string_view rest = text;
    while (!rest.empty()) taken += takeCharacter(rest);
    EXPECT_EQ(taken, expected);
  }
}

// ---- what a text looks like

// Areas count from the lower left corner of the window.
class TextOnScreen : public SceneTest {
 protected:
  // The colours that are seen in an area, and how many pixels have each.
  static std::map<uint32_t, int> coloursIn(const Rect& area) {
    const Image shot = Director::shot();
    std::map<uint32_t, int> pixels;
    for (int y = int(area.y); y < int(area.top()); ++y) {
      for (int x = int(area.x); x < int(area.right()); ++x) ++pixels[colourAt(shot, x, y) & 0xffffff];
    }
    return pixels;
  }
};

TEST_F(TextOnScreen, drawsInItsColoursAndNowhereElse) {
  constexpr uint32_t red = 0x0000ff, green = 0x00ff00, blue = 0xff0000;  // of a pixel: blue is the high byte
  const Rect place{90, 90, 70, 70};
  Text& text = scene_->add<Text>("国", 40);
  text.setPosition(100, 100);
  text.setOwnColor(color(0xff0000));
  text.setOutline(color(0x00ff00), 3);
  text.setShadow(color(0x0000ff), {6, -6});
  auto pixels = coloursIn(place);
  for (uint32_t colour : {red, green, blue}) EXPECT_GT(pixels[colour], 30) << colour;

  text.setShadow({}, {});
  text.setOutline({}, 0);
  pixels = coloursIn(place);
  EXPECT_EQ(pixels[green] + pixels[blue], 0);
  EXPECT_GT(pixels[red], 30);

  EXPECT_EQ(coloursIn({0, 0, 640, 90}).size(), 1u);
  EXPECT_EQ(coloursIn({0, 160, 640, 700}).size(), 1u);
}

// Characters that no other round has. One page has room for those of one round, but not for those of two.
std::string nearlyAPage(int round) {
  std::string text;
  for (int i = 0; i < 800; ++i) {
    const int character = 0x4e00 + round * 800 + i;
    text += {char(0xe0 | character >> 12), char(0x80 | (character >> 6 & 63)), char(0x80 | (character & 63))};
  }
  return text;
}

TEST_F(TextOnScreen, looksTheSameAfterItsPageWasNeededForOthers) {
  const Rect place{0, 800, 400, 160};
  Text& text = scene_->add<Text>("龘一", 40);
  text.setPosition(100, 880);
  text.setScale(2.5f);  // where neighbours on the page would shine in
  const Image before = Director::shot();
  EXPECT_GT(coloursIn(place).size(), 1u);

  text.setVisible(false);
  Text& others = scene_->add<Text>("", 60);
  for (int round = 0; round < 6; ++round) {
    others.setText(nearlyAPage(round));
    Director::draw();
  }
  EXPECT_LE(GlyphPages::count(), 3u);

  text.setVisible(true);
  EXPECT_LT(differenceIn(place, Director::shot(), before), 12) << "places on a page are exact to 1/32 pixel";
}

TEST_F(TextOnScreen, whatStaysOnTheScreenHoldsNoPages) {
  Node& staying = scene_->add<Node>();  // drawn before the others
  Text& large = scene_->add<Text>("", 60);
  Text& small = scene_->add<Text>("", 20);
  for (int round = 0; round < 16; ++round) {
    large.setText(nearlyAPage(round).substr(0, 900));  // 300 characters
    small.setText(nearlyAPage(round));
    staying.add<Text>(std::to_string(round), 15 + round % 4 * 15).setPosition(10, 50 * float(round));
    Director::draw();
  }
  EXPECT_LE(GlyphPages::count(), 2u);
}

TEST_F(TextOnScreen, showsWhateverComes) {
  std::mt19937 random(7);
  Text& text = scene_->add<Text>("", 18);
  text.setOutline({}, 1);
  text.setArea({300, 0});
  for (int round = 0; round < 200; ++round) {
    std::string noise(size_t(random() % 60), ' ');
    for (char& byte : noise) byte = char(random());
    text.setText(noise);
    Director::draw();
  }

  text.setFontSize(1e9f);
  text.setText("大");
  Director::draw();
  text.setFontSize(std::nanf(""));
  Director::draw();

  std::string endless;
  for (int i = 0; i < 20000; ++i) endless += char('!' + i % 90);
  text.setText(endless);
  Director::draw();
  EXPECT_EQ(text.clone()->size(), text.size());
}

}  // namespace
