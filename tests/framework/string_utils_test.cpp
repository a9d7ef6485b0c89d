#include "framework/string_utils.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <random>

#include "platform/core/scheduler.h"
#include "platform/core/until_restart.h"

namespace {

using testing::ElementsAre;

TEST(StringUtils, shortensLargeCounts) {
  const struct {
    std::string (*shorten)(double);
    double count;
    std::string text;
  } cases[] = {
      {StringUtils::formatNumberByK, 999, "999"},
      {StringUtils::formatNumberByK, 12.7, "12"},
      {StringUtils::formatNumberByK, 1000, "1.0K"},
      {StringUtils::formatNumberByK, 999999, "1000.0K"},
      {StringUtils::formatNumberByK, 1234567, "1.2M"},
      {StringUtils::formatNumberByK, 5e9, "5.0G"},
      {StringUtils::formatNumberByK, -1500, "-1.5K"},
      {StringUtils::formatNumberByK3, 12.5, "12.5"},
      {StringUtils::formatNumberByK3, -5000, "-5000"},
      {StringUtils::formatNumberByK3, 1250, "1.25K"},
      {StringUtils::formatNumberByK3, 9999, "10.0K"},
      {StringUtils::formatNumberByK3, 99999, "100K"},
      {StringUtils::formatNumberByK3, 1000000, "1.00M"},
      {StringUtils::formatNumberByK4, 9999, "9999"},
      {StringUtils::formatNumberByK4, 23456, "23.5K"},
      {StringUtils::formatNumberByGMKFloor, 99999, "99.0K"},
      {StringUtils::formatNumberByGMKFloor, 12345678, "12.0M"},
      {StringUtils::formatNumberByK4Floor, 999.9, "0.999K"},
      {StringUtils::formatNumberByK4Floor, 12345, "12.34K"},
      {StringUtils::formatNumberByK4Floor, 123456, "123.4K"},
      {StringUtils::formatNumberByK4Ceil, 999.2, "1.000K"},
      {StringUtils::formatNumberByK4Ceil, 123456, "123.5K"},
      {StringUtils::formatNumberByK4Ceil, 12345678, "12346K"},
  };
  for (const auto& [shorten, count, text] : cases) EXPECT_EQ(shorten(count), text) << count;

  EXPECT_EQ(StringUtils::getPreciseDecimal(1.256, 2), 1.26);
  EXPECT_EQ(StringUtils::getPreciseDecimal(-2.5), -2);
}

TEST(StringUtils, roundsDownWhatIsHeld) {
  const struct {
    std::string (*shorten)(double);
    int64_t held, needed;
    std::string text;
  } cases[] = {
      {StringUtils::formatNumberByK, 17960, 18000, "17.9K"},
      {StringUtils::formatNumberByK, 17910, 17940, "17.8K"},
      {StringUtils::formatNumberByK, 18000, 18000, "18.0K"},
      {StringUtils::formatNumberByK, 18040, 18000, "18.0K"},
      {StringUtils::formatNumberByK, 17960, 17960, "18.0K"},
      {StringUtils::formatNumberByK, 17960, 900, "17.9K"},
      {StringUtils::formatNumberByK3, 2599999, 2600000, "2.59M"},
      {StringUtils::formatNumberByK3, 99999999, 100000000, "99M"},
      {StringUtils::formatNumberByK3, 99999999, 300000000, "99M"},
      {StringUtils::formatNumberByK3, 1150000, 300000000, "1.15M"},
      {StringUtils::formatNumberByK3, 4, 5, "4"},
      {StringUtils::formatNumberByK3, 0, 5000, "0"},
  };
  for (const auto& [shorten, held, needed, text] : cases)
    EXPECT_EQ(StringUtils::formatHeldAgainst(held, needed, shorten), text) << held;
}

TEST(StringUtils, splitsAtSeparatorsAndIntoCharacters) {
  EXPECT_THAT(StringUtils::split("a,,b,", ","), ElementsAre("a", "", "b", ""));
  EXPECT_THAT(StringUtils::split("", ","), ElementsAre(""));
  EXPECT_THAT(StringUtils::splitString(",a,,b", ","), ElementsAre("a", "b"));
  EXPECT_THAT(StringUtils::splitString("", ","), ElementsAre());
  EXPECT_THAT(StringUtils::separate("我a😀"), ElementsAre("我", "a", "😀"));
}

TEST(StringUtils, measuresNamesInCharacters) {
  EXPECT_TRUE(StringUtils::checkStringSize("五个字的名", 2, 5));
  EXPECT_FALSE(StringUtils::checkStringSize("六个字的名字", 2, 5));
  EXPECT_FALSE(StringUtils::checkStringSize("一", 2, 5));
}

TEST(StringUtils, cutsByDisplayWidth) {
  EXPECT_EQ(StringUtils::formatShortContent("我ab我我", 2), "我ab");
  EXPECT_EQ(StringUtils::formatShortContent("我", 20), "我");
}

TEST(StringUtils, scalesThePlaceholdersOfADescription) {
  EXPECT_EQ(StringUtils::getSymmetricStr("攻击+#12#，第#1次#2.5#%", 1.5), "攻击+18，第#1次3.75%");
  EXPECT_EQ(StringUtils::getSymmetricStr("#", 2), "#");
}

TEST(StringUtils, brokenTextPassesThroughWholeAndNoCharacterIsCut) {
  std::mt19937 random(7);
  const std::vector<std::string> parts = {"我",       "a",    "😀",   "é",        "\n", "#", "\x01",
                                          "\xE6\x88", "\x80", "\xFF", "\xF0\x9F", " ",  "5"};
  for (int round = 0; round < 3000; ++round) {
    std::string text;
    for (unsigned left = random() % 12; left > 0; --left) text += parts[random() % parts.size()];

    std::string joined;
    std::vector<size_t> characterEnds = {0};
    for (std::string_view character : StringUtils::separate(text)) {
      joined += character;
      characterEnds.push_back(joined.size());
    }
    ASSERT_EQ(joined, text);

    const std::string beginning = StringUtils::formatShortContent(text, random() % 6);
    ASSERT_TRUE(text.starts_with(beginning));
    ASSERT_THAT(characterEnds, testing::Contains(beginning.size()));

    StringUtils::getSymmetricStr(text, 2);  // these two only have to survive it
    StringUtils::trim(text);
  }
}

// A Chinese keyboard writes wide blanks, which nobody sees around a name or a code.
TEST(StringUtils, trimsWideBlanksToo) {
  EXPECT_EQ(StringUtils::trim(" 　\t关　羽　 　\n"), "关　羽");
  EXPECT_EQ(StringUtils::trim("　 　"), "");
}

TEST(StringUtils, rollsANumberToItsTarget) {
  Owner label;
  std::vector<std::string> shown;
  auto show = handler(&label, [&](const std::string& text) { shown.push_back(text); });

  constexpr int target = 35, start = 0, steps = 3, interval = 20;
  StringUtils::rollToTargetNum(show, target, start, steps, interval, "%");
  for (int frame = 0; frame < 10; ++frame) Scheduler::callDue(0.02);

  EXPECT_THAT(shown, ElementsAre("11%", "22%", "33%", "35%"));
  resetServices();
}

}  // namespace
