#include "framework/time_utils.h"

#include <gtest/gtest.h>

namespace {

TEST(TimeUtils, writesDurations) {
  EXPECT_EQ(TimeUtils::getStandardFormatTimeString(359999), "99:59:59");
  EXPECT_EQ(TimeUtils::getStandardFormatTimeString(-1), "00:00:00");
  EXPECT_EQ(TimeUtils::getStandardFormatTimeString4(3725), "62:05");
  EXPECT_EQ(TimeUtils::getStandardFormatTimeString6(65), "0h1m5s");
  EXPECT_EQ(TimeUtils::getStandardFormatTimeString6(65, TimeUtils::SHORT), "1m5s");
  EXPECT_EQ(TimeUtils::getStandardFormatTimeString6(3600, TimeUtils::SHORT), "1h0m");
  EXPECT_EQ(TimeUtils::getStandardFormatTimeString61(65), "1m");
  EXPECT_EQ(TimeUtils::getStandardFormatTimeString61(0), "0s");
  EXPECT_EQ(TimeUtils::getStandardFormatTimeString7(3725), "1小时2分钟");
  EXPECT_EQ(TimeUtils::getStandardFormatTimeString8(86400), "1d0h");
  EXPECT_EQ(TimeUtils::getStandardFormatTimeString8(59), "0m59s");
  EXPECT_EQ(TimeUtils::getStandardFormatTimeString9(86400), "00:00");
  EXPECT_EQ(TimeUtils::getStandardFormatTimeString9(3725), "01:02");

  EXPECT_EQ(TimeUtils::getOfflineTime(59), "(刚刚)");
  EXPECT_EQ(TimeUtils::getOfflineTime(86399), "(23小时前)");
  EXPECT_EQ(TimeUtils::getOfflineTime(30 * 86400 + 5), "(30天前)");
  EXPECT_EQ(TimeUtils::getOfflineTime(31 * 86400), "(很久)");

  EXPECT_EQ(TimeUtils::getTimeBySpeedRate(3600, 50), 2400);
  EXPECT_EQ(TimeUtils::getTimeCost(61), 2);
  EXPECT_EQ(TimeUtils::getTimeCost(0), 0);
}

TEST(TimeUtils, writesDatesInTheDevicesTimeZone) {
  const char* zoneBefore = getenv("TZ");
  const std::string zoneName = zoneBefore ? zoneBefore : "";
  setenv("TZ", "CST-8", 1);
  tzset();

  EXPECT_EQ(TimeUtils::setTimestampToString(1700000000), "11/15 06:13");
  EXPECT_EQ(TimeUtils::setTimestampToString4(1700000000), "11月15日06:13");
  EXPECT_EQ(TimeUtils::setTimestampToString5(1700000000), "06:13");
  EXPECT_EQ(TimeUtils::setTimestampToString6(1700000000), "2023.11.15  06:13:20");
  EXPECT_EQ(TimeUtils::setTimestampToString(0), "0") << "no time";
  EXPECT_EQ(TimeUtils::getLimitActFormatTimeString(1700000000, 1700000060, true),
            "活动时间：2023年11月15日06:13—2023年11月15日06:14");

  if (zoneBefore) {
    setenv("TZ", zoneName.c_str(), 1);
  } else {
    unsetenv("TZ");
  }
  tzset();
}

}  // namespace
