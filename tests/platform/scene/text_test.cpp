#include "platform/scene/text.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <random>

#include "platform/core/characters.h"
#include "platform/core/files.h"
#include "platform/core/until_restart.h"
#include "platform/scene/count_text.h"
#include "platform/scene/director.h"
#include "platform/scene/font.h"
#include "platform/scene/glyph_pages.h"
#include "platform/scene/texture.h"

namespace {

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
  text.setMaxWidth(60);  // smaller than half its size: cut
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
  for (auto& c : cases) {
    Text text(c.text);
    text.setArea({c.width, 0});
    EXPECT_EQ(text.height(), float(c.lines) * 29) << c.text;
    EXPECT_EQ(text.width(), c.width);
  }
}

// The first character of each line, if a line holds six.
std::string linesBegin(std::string_view text, TextAlign align) {
  Text lines{std::string(text)};
  lines.setArea({6 * 22, 0});
  lines.setAlign(align);
  std::string first;
  float y = 0;
  for (Text::CaretPlace place : lines.caretPlaces()) {
    if (place.middle.y != y) first += lines.text().substr(place.bytesBefore, 3);
    y = place.middle.y;
  }
  return first;
}

TEST(TextSize, aCentredSentenceDoesNotEndInASingleCharacter) {
  EXPECT_EQ(linesBegin("一二，三四五六？", TextAlign::Center), "一三");
  EXPECT_EQ(linesBegin("一二，三四五六？", TextAlign::Left), "一六");
  EXPECT_EQ(linesBegin("一，二三四五六七八九", TextAlign::Center), "一六");  // too much follows the comma
  EXPECT_EQ(linesBegin("（二。）三四五？", TextAlign::Center), "（三") << "the bracket stays with what it closes";
}

TEST(TextSize, aFontAmongTheResourcesWins) {
  const std::filesystem::path folder = testing::TempDir() + "font_test";
  std::filesystem::create_directories(folder / "ui/fonts");
  std::filesystem::copy_file("/usr/share/fonts/truetype/lxgw-wenkai/LXGWWenKaiMono-Regular.ttf",
                             folder / "ui/fonts/own.ttf", std::filesystem::copy_options::overwrite_existing);
  Files::searchFirst(folder.string());
  EXPECT_NE(Text::measure("iii", 20).width, Text::measure("WWW", 20).width);
  EXPECT_EQ(Text::measure("iii", 20, "ui/fonts/own.ttf"), Text::measure("WWW", 20, "ui/fonts/own.ttf"));
  std::filesystem::remove_all(folder);
  resetServices();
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
  for (auto& [text, expected] : cases) {
    std::u32string taken;
    for (std::string_view rest = text; !rest.empty();) taken += takeCharacter(rest);
    EXPECT_EQ(taken, expected);
  }
}

class TextOnScreen : public testing::Test {
 protected:
  void SetUp() override {
    ASSERT_EQ(Director::open("text", 640, 960), "");
    Director::runScene(scene_);
  }
  void TearDown() override { Director::close(); }

  // The colours within a part of the picture, and how often each occurs.
  static std::map<uint32_t, int> colors(const Rect& part) {
    Image image = Director::shot();
    std::map<uint32_t, int> found;
    for (int y = int(part.y); y < int(part.top()); ++y)
      for (int x = int(part.x); x < int(part.right()); ++x) ++found[image.row(959 - y)[x] & 0xffffff];
    return found;
  }
  // The greatest difference of any channel within a part of two pictures.
  static int difference(const Image& a, const Image& b, const Rect& part) {
    int most = 0;
    for (int y = int(part.y); y < int(part.top()); ++y) {
      for (int x = int(part.x); x < int(part.right()); ++x) {
        for (int shift : {0, 8, 16}) {
          auto channel = [&](const Image& image) { return int(image.row(959 - y)[x] >> shift & 255); };
          most = std::max(most, std::abs(channel(a) - channel(b)));
        }
      }
    }
    return most;
  }
  std::shared_ptr<Node> scene_ = std::make_shared<Node>();
};

TEST_F(TextOnScreen, drawsInItsColoursAndNowhereElse) {
  Text& text = scene_->add<Text>("国", 40);
  text.setPosition(100, 100);
  text.setOwnColor(color(0xff0000));
  text.setOutline(color(0x00ff00), 3);
  text.setShadow(color(0x0000ff), {6, -6});
  auto found = colors({90, 90, 70, 70});
  for (uint32_t c : {0x0000ffu, 0x00ff00u, 0xff0000u}) EXPECT_GT(found[c], 30) << c;  // blue is the high byte
  text.setShadow({}, {});
  text.setOutline({}, 0);
  found = colors({90, 90, 70, 70});
  EXPECT_EQ(found[0x00ff00] + found[0xff0000], 0);
  EXPECT_GT(found[0x0000ff], 30);
  EXPECT_EQ(colors({0, 0, 640, 90}).size(), 1u);
  EXPECT_EQ(colors({0, 160, 640, 700}).size(), 1u);
}

// So many characters that no page has room for those of two rounds.
std::string nearlyAPage(int round) {
  std::string many;
  for (int i = 0; i < 800; ++i) {
    const int c = 0x4e00 + round * 800 + i;
    many += {char(0xe0 | c >> 12), char(0x80 | (c >> 6 & 63)), char(0x80 | (c & 63))};
  }
  return many;
}

TEST_F(TextOnScreen, looksTheSameAfterItsPageWasNeededForOthers) {
  const Rect place{0, 800, 400, 160};
  Text& text = scene_->add<Text>("龘一", 40);
  text.setPosition(100, 880);
  text.setScale(2.5f);  // where neighbours on the page would shine in
  const Image before = Director::shot();
  EXPECT_GT(colors(place).size(), 1u);
  text.setVisible(false);
  Text& flood = scene_->add<Text>("", 60);
  for (int round = 0; round < 6; ++round) {
    flood.setText(nearlyAPage(round));
    Director::draw();
  }
  EXPECT_LE(GlyphPages::count(), 3u);
  text.setVisible(true);
  EXPECT_LT(difference(Director::shot(), before, place), 12);  // places on a page are exact to 1/32 pixel
}

TEST_F(TextOnScreen, whatStaysOnTheScreenHoldsNoPages) {
  Node& staying = scene_->add<Node>();  // drawn before the others
  Text& large = scene_->add<Text>("", 60);
  Text& small = scene_->add<Text>("", 20);
  for (int round = 0; round < 16; ++round) {
    large.setText(nearlyAPage(round).substr(0, 900));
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
    for (char& c : noise) c = char(random());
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
