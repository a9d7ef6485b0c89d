#include "framework/string_utils.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <random>

#include "platform/core/scheduler.h"
#include "platform/core/until_restart.h"

namespace {

using testing::ElementsAre;
using S = StringUtils;

TEST(StringUtils, shortensLargeCounts) {
  struct {
    std::string (*form)(double);
    double n;
    std::string text;
  } cases[] = {
      {S::formatNumberByK, 999, "999"},
      {S::formatNumberByK, 12.7, "12"},
      {S::formatNumberByK, 1000, "1.0K"},
      {S::formatNumberByK, 999999, "1000.0K"},
      {S::formatNumberByK, 1234567, "1.2M"},
      {S::formatNumberByK, 5e9, "5.0G"},
      {S::formatNumberByK, -1500, "-1.5K"},
      {S::formatNumberByK3, 12.5, "12.5"},
      {S::formatNumberByK3, -5000, "-5000"},
      {S::formatNumberByK3, 1250, "1.25K"},
      {S::formatNumberByK3, 9999, "10.0K"},
      {S::formatNumberByK3, 99999, "100K"},
      {S::formatNumberByK3, 1000000, "1.00M"},
      {S::formatNumberByK4, 9999, "9999"},
      {S::formatNumberByK4, 23456, "23.5K"},
      {S::formatNumberByGMKFloor, 99999, "99.0K"},
      {S::formatNumberByGMKFloor, 12345678, "12.0M"},
      {S::formatNumberByK4Floor, 999.9, "0.999K"},
      {S::formatNumberByK4Floor, 12345, "12.34K"},
      {S::formatNumberByK4Floor, 123456, "123.4K"},
      {S::formatNumberByK4Ceil, 999.2, "1.000K"},
      {S::formatNumberByK4Ceil, 123456, "123.5K"},
      {S::formatNumberByK4Ceil, 12345678, "12346K"},
  };
  for (const auto& c : cases) EXPECT_EQ(c.form(c.n), c.text) << c.n;
  EXPECT_EQ(S::getPreciseDecimal(1.256, 2), 1.26);
  EXPECT_EQ(S::getPreciseDecimal(-2.5), -2);
}

TEST(StringUtils, roundsDownWhatIsHeld) {
  struct {
    std::string (*form)(double);
    int64_t held, needed;
    std::string text;
  } cases[] = {
      {S::formatNumberByK, 17960, 18000, "17.9K"},
      {S::formatNumberByK, 17910, 17940, "17.8K"},
      {S::formatNumberByK, 18000, 18000, "18.0K"},
      {S::formatNumberByK, 18040, 18000, "18.0K"},
      {S::formatNumberByK, 17960, 17960, "18.0K"},
      {S::formatNumberByK, 17960, 900, "17.9K"},
      {S::formatNumberByK3, 2599999, 2600000, "2.59M"},
      {S::formatNumberByK3, 99999999, 100000000, "99M"},
      {S::formatNumberByK3, 99999999, 300000000, "99M"},
      {S::formatNumberByK3, 1150000, 300000000, "1.15M"},
      {S::formatNumberByK3, 4, 5, "4"},
      {S::formatNumberByK3, 0, 5000, "0"},
  };
  for (const auto& c : cases) EXPECT_EQ(S::formatHeldAgainst(c.held, c.needed, c.form), c.text) << c.held;
}

TEST(StringUtils, splits) {
  EXPECT_THAT(S::split("a,,b,", ","), ElementsAre("a", "", "b", ""));
  EXPECT_THAT(S::split("", ","), ElementsAre(""));
  EXPECT_THAT(S::splitString(",a,,b", ","), ElementsAre("a", "b"));
  EXPECT_THAT(S::splitString("", ","), ElementsAre());
  EXPECT_THAT(S::separate("我a😀"), ElementsAre("我", "a", "😀"));
}

TEST(StringUtils, measuresNames) {
  EXPECT_TRUE(S::checkStringSize("五个字的名", 2, 5));
  EXPECT_FALSE(S::checkStringSize("六个字的名字", 2, 5));
  EXPECT_FALSE(S::checkStringSize("一", 2, 5));
}

TEST(StringUtils, cutsByDisplayWidth) {
  EXPECT_EQ(S::formatShortContent("我ab我我", 2), "我ab");
  EXPECT_EQ(S::formatShortContent("我", 20), "我");
}

TEST(StringUtils, scalesThePlaceholdersOfADescription) {
  EXPECT_EQ(S::getSymmetricStr("攻击+#12#，第#1次#2.5#%", 1.5), "攻击+18，第#1次3.75%");
  EXPECT_EQ(S::getSymmetricStr("#", 2), "#");
}

TEST(StringUtils, brokenTextPassesThroughWholeAndNoCharacterIsCut) {
  std::mt19937 random(7);
  const std::vector<std::string> parts = {"我",       "a",    "😀",   "é",        "\n", "#", "\x01",
                                          "\xE6\x88", "\x80", "\xFF", "\xF0\x9F", " ",  "5"};
  for (int round = 0; round < 3000; ++round) {
    std::string text;
    for (unsigned n = random() % 12; n > 0; --n) text += parts[random() % parts.size()];
    std::string joined;
    std::vector<size_t> ends = {0};
    for (auto c : S::separate(text)) ends.push_back((joined += c).size());
    ASSERT_EQ(joined, text);
    std::string cut = S::formatShortContent(text, random() % 6);
    ASSERT_TRUE(text.starts_with(cut));
    ASSERT_THAT(ends, testing::Contains(cut.size()));
    S::getSymmetricStr(text, 2);
    S::trim(text);
  }
}

// A Chinese keyboard writes wide blanks, which nobody sees around a name or a code.
TEST(StringUtils, trimsWideBlanksToo) {
  EXPECT_EQ(S::trim(" 　\t关　羽　 　\n"), "关　羽");
  EXPECT_EQ(S::trim("　 　"), "");
}

TEST(StringUtils, rollsANumberToItsTarget) {
  Owner label;
  std::vector<std::string> shown;
  S::rollToTargetNum(handler(&label, [&](const std::string& text) { shown.push_back(text); }), 35, 0, 3, 20, "%");
  for (int i = 0; i < 10; ++i) Scheduler::callDue(0.02);
  EXPECT_THAT(shown, ElementsAre("11%", "22%", "33%", "35%"));
  resetServices();
}

}  // namespace
