// Durations in seconds and Unix times as players read them. Dates are shown in the device's time zone.
#pragma once
#include <cstdint>
#include <string>

class TimeUtils {
 public:
  // Durations; one below 0 counts as 0. 3725 s, 65 s and 100000 s give:
  static std::string getStandardFormatTimeString(int64_t t);   // 01:02:05    00:01:05   27:46:40
  static std::string getStandardFormatTimeString4(int64_t t);  // 62:05       01:05      1666:40
  enum Form { LONG, SHORT };
  // 1h2m5s  0h1m5s  27h46m40s; SHORT: 1h2m  1m5s  27h46m
  static std::string getStandardFormatTimeString6(int64_t t, Form form = LONG);
  static std::string getStandardFormatTimeString61(int64_t t);  // 1h          1m         27h
  static std::string getStandardFormatTimeString7(int64_t t);   // 1小时2分钟  1分钟5秒   27小时46分钟
  static std::string getStandardFormatTimeString8(int64_t t);   // 1h2m        1m5s       1d3h
  static std::string getStandardFormatTimeString9(int64_t t);   // 01:02       01:05      03:46, without the day
  static std::string getOfflineTime(int64_t t);                 // (1小时前)   (1分钟前)  (1天前)

  // How long work of t seconds takes when the speed rises by `percent`.
  static int64_t getTimeBySpeedRate(double t, double percent);
  // The gold for ending a job at once: 1 for every minute that has begun.
  static int64_t getTimeCost(int64_t t);

  // Unix times; "0" for none.
  static std::string setTimestampToString(int64_t unixTime);   // 11/15 06:13
  static std::string setTimestampToString4(int64_t unixTime);  // 11月15日06:13
  static std::string setTimestampToString5(int64_t unixTime);  // 06:13
  static std::string setTimestampToString6(int64_t unixTime);  // 2023.11.15  06:13:20
  // 2023年11月15日06:13—2023年11月16日00:00; with a label it begins with 活动时间：
  static std::string getLimitActFormatTimeString(int64_t start, int64_t end, bool label = false);
};
