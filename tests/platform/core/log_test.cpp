#include "platform/core/log.h"

#include <gmock/gmock.h>

#include "platform/core/clock.h"
#include "support/data_folder.h"

namespace {

struct LogTest : testing::Test {
  LogTest() {
    setenv("TZ", "UTC", 1);
    Clock::stepByHand(1'488'715'200);  // 5 March 2017, 12:00
    logger::openFile();
  }
  ~LogTest() override { logger::level = LogLevel::Debug; }
  std::string logged() { return Files::readFile(data / "bwqGame_2017_03_05.txt"); }
  DataFolder data;
};

TEST_F(LogTest, writesEachRecordAtOnceToTheDaysFile) {
  logger::info("100%d {}", 7);
  EXPECT_EQ(logged(), "Sun Mar 5 12:00:00 2017 INFO 100%d 7\n");
  Clock::step(86400);
  logger::warn("tomorrow");
  resetServices();
  Files::setWritablePath(data / "");
  Clock::stepByHand(1'488'715'201);
  logger::openFile();
  logger::error("again");
  EXPECT_THAT(logged(), testing::EndsWith("Mon Mar 6 12:00:00 2017 WARN tomorrow\n"
                                          "Sun Mar 5 12:00:01 2017 ERROR again\n"));
}

TEST_F(LogTest, takesLittleRoom) {
  for (int day = 0; day < 15; ++day) {
    resetServices();
    Files::setWritablePath(data / "");
    Clock::stepByHand(1'488'715'200 + 86400.0 * day);
    logger::openFile();
  }
  for (int i = 0; i < 30; ++i) logger::info("{}", std::string(1 << 20, 'a'));
  size_t files = 0;
  uintmax_t bytes = 0;
  for (const auto& entry : std::filesystem::directory_iterator(data / "")) {
    ++files;
    bytes += entry.file_size();
  }
  EXPECT_LE(files, 11);
  EXPECT_LT(bytes, 17 << 20);
}

TEST_F(LogTest, theLevelHoldsBackWhatIsBelowIt) {
  logger::setLevel(LogLevel::Error);
  std::string change = logged();
  EXPECT_THAT(change, testing::HasSubstr("WARN Logger: changing loglevel from DEBUG to ERROR"));
  logger::warn("below");
  EXPECT_EQ(logged(), change);
  logger::error("above");
  EXPECT_NE(logged(), change);
}

TEST_F(LogTest, isSilentWhileMuted) {
  static bool muted;
  muted = true;
  logger::muteWhen([] { return muted; });
  logger::fatal("unheard");
  EXPECT_EQ(logged(), "");
  muted = false;
  logger::fatal("heard");
  EXPECT_THAT(logged(), testing::HasSubstr("heard"));
}

TEST_F(LogTest, textFromOutsideStaysOnItsLine) {
  logger::info("{}", "a\nb\r\x1b[2Jc\x7f\u009b2Jd\u00a0三国\t");
  EXPECT_THAT(logged(), testing::HasSubstr("INFO a b  [2Jc   2Jd\u00a0三国\t\n"));
}

}  // namespace
