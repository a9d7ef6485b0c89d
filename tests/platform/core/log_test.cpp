#include "platform/core/log.h"

#include <gmock/gmock.h>

#include "platform/core/clock.h"
#include "support/data_folder.h"

namespace {

constexpr double kNoon = 1'488'715'200;  // on 5 March 2017, a Sunday
constexpr double kDay = 86400;           // s

struct LogTest : testing::Test {
  LogTest() {
    setenv("TZ", "UTC", 1);
    openLogAt(kNoon);
  }
  ~LogTest() override { logger::level = LogLevel::Debug; }

  static void openLogAt(double time) {
    Clock::stepByHand(int64_t(time));
    logger::openFile();
  }
  void restartAt(double time) {
    data.restartClient();
    openLogAt(time);
  }
  std::string logOfFirstDay() { return Files::readFile(data / "bwqGame_2017_03_05.txt"); }

  DataFolder data;
};

TEST_F(LogTest, writesEachRecordAtOnceToTheDaysFile) {
  logger::info("100%d {}", 7);
  EXPECT_EQ(logOfFirstDay(), "Sun Mar 5 12:00:00 2017 INFO 100%d 7\n");

  Clock::step(kDay);
  logger::warn("tomorrow");
  restartAt(kNoon + 1);
  logger::error("again");
  EXPECT_THAT(logOfFirstDay(), testing::EndsWith("Mon Mar 6 12:00:00 2017 WARN tomorrow\n"
                                                 "Sun Mar 5 12:00:01 2017 ERROR again\n"));
}

TEST_F(LogTest, takesLittleRoom) {
  for (int day = 0; day < 15; ++day) restartAt(kNoon + kDay * day);
  for (int i = 0; i < 30; ++i) logger::info("{}", std::string(1 << 20, 'a'));

  size_t files = 0;
  uintmax_t bytes = 0;
  for (const auto& entry : std::filesystem::directory_iterator(data / "")) {
    ++files;
    bytes += entry.file_size();
  }
  EXPECT_LE(files, 11) << "those of ten days, and one that had grown too large";
  EXPECT_LT(bytes, 17 << 20);
}

TEST_F(LogTest, theLevelHoldsBackWhatIsBelowIt) {
  logger::setLevel(LogLevel::Error);
  const std::string change = logOfFirstDay();
  EXPECT_THAT(change, testing::HasSubstr("WARN Logger: changing loglevel from DEBUG to ERROR"));

  logger::warn("below");
  EXPECT_EQ(logOfFirstDay(), change);
  logger::error("above");
  EXPECT_NE(logOfFirstDay(), change);
}

TEST_F(LogTest, isSilentWhileMuted) {
  static bool isMuted;
  logger::muteWhen([] { return isMuted; });

  isMuted = true;
  logger::fatal("unheard");
  EXPECT_EQ(logOfFirstDay(), "");

  isMuted = false;
  logger::fatal("heard");
  EXPECT_THAT(logOfFirstDay(), testing::HasSubstr("heard"));
}

TEST_F(LogTest, textFromOutsideStaysOnItsLine) {
  logger::info("{}", "a\nb\r\x1b[2Jc\x7f\u009b2Jd\u00a0三国\t");
  EXPECT_THAT(logOfFirstDay(), testing::HasSubstr("INFO a b  [2Jc   2Jd\u00a0三国\t\n"));
}

}  // namespace
