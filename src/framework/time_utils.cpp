#include "framework/time_utils.h"

#include <fmt/core.h>

#include <cmath>
#include <ctime>

#include "platform/core/whole.h"

namespace {

constexpr int64_t MINUTE = 60, HOUR = 3600, DAY = 86400;

struct Duration {
  explicit Duration(int64_t t) : all(std::max<int64_t>(t, 0)), h(all / HOUR), m(all % HOUR / MINUTE), s(all % MINUTE) {}
  int64_t all, h, m, s;
};

struct Date {
  explicit Date(int64_t unixTime) {
    // Phones of 32 bits can't count beyond 2038: a later time would become one of the last century.
    auto time = toWhole<std::time_t>(double(unixTime));
    std::tm parts{};
    localtime_r(&time, &parts);
    year = parts.tm_year + 1900;
    month = parts.tm_mon + 1;
    day = parts.tm_mday;
    h = parts.tm_hour;
    m = parts.tm_min;
    s = parts.tm_sec;
  }
  int year, month, day, h, m, s;
};

std::string dayAndTime(int64_t unixTime) {
  Date d(std::max<int64_t>(unixTime, 0));
  return fmt::format("{:04}年{:02}月{:02}日{:02}:{:02}", d.year, d.month, d.day, d.h, d.m);
}

}  // namespace

std::string TimeUtils::getStandardFormatTimeString(int64_t t) {
  Duration d(t);
  return fmt::format("{:02}:{:02}:{:02}", d.h, d.m, d.s);
}

std::string TimeUtils::getStandardFormatTimeString4(int64_t t) {
  Duration d(t);
  return fmt::format("{:02}:{:02}", d.all / MINUTE, d.s);
}

std::string TimeUtils::getStandardFormatTimeString6(int64_t t, Form form) {
  Duration d(t);
  if (form == LONG) return fmt::format("{}h{}m{}s", d.h, d.m, d.s);
  return d.h ? fmt::format("{}h{}m", d.h, d.m) : fmt::format("{}m{}s", d.m, d.s);
}

std::string TimeUtils::getStandardFormatTimeString61(int64_t t) {
  Duration d(t);
  if (d.h) return fmt::format("{}h", d.h);
  return d.m ? fmt::format("{}m", d.m) : fmt::format("{}s", d.s);
}

std::string TimeUtils::getStandardFormatTimeString7(int64_t t) {
  Duration d(t);
  return d.h ? fmt::format("{}小时{}分钟", d.h, d.m) : fmt::format("{}分钟{}秒", d.m, d.s);
}

std::string TimeUtils::getStandardFormatTimeString8(int64_t t) {
  return t < DAY ? getStandardFormatTimeString6(t, SHORT) : fmt::format("{}d{}h", t / DAY, t % DAY / HOUR);
}

std::string TimeUtils::getStandardFormatTimeString9(int64_t t) {
  Duration d(t % DAY);
  return d.h ? fmt::format("{:02}:{:02}", d.h, d.m) : fmt::format("{:02}:{:02}", d.m, d.s);
}

std::string TimeUtils::getOfflineTime(int64_t t) {
  if (t < MINUTE) return "(刚刚)";
  if (t < HOUR) return fmt::format("({}分钟前)", t / MINUTE);
  if (t < DAY) return fmt::format("({}小时前)", t / HOUR);
  if (t / DAY <= 30) return fmt::format("({}天前)", t / DAY);
  return "(很久)";
}

int64_t TimeUtils::getTimeBySpeedRate(double t, double percent) {
  return toWhole<int64_t>(std::ceil(t / (1 + std::max(percent, -99.0) / 100)));
}

int64_t TimeUtils::getTimeCost(int64_t t) { return (std::max<int64_t>(t, 0) + MINUTE - 1) / MINUTE; }

std::string TimeUtils::setTimestampToString(int64_t unixTime) {
  if (unixTime <= 0) return "0";
  Date d(unixTime);
  return fmt::format("{}/{} {:02}:{:02}", d.month, d.day, d.h, d.m);
}

std::string TimeUtils::setTimestampToString4(int64_t unixTime) {
  if (unixTime <= 0) return "0";
  Date d(unixTime);
  return fmt::format("{}月{}日{:02}:{:02}", d.month, d.day, d.h, d.m);
}

std::string TimeUtils::setTimestampToString5(int64_t unixTime) {
  if (unixTime <= 0) return "0";
  Date d(unixTime);
  return fmt::format("{:02}:{:02}", d.h, d.m);
}

std::string TimeUtils::setTimestampToString6(int64_t unixTime) {
  if (unixTime <= 0) return "0";
  Date d(unixTime);
  return fmt::format("{:04}.{:02}.{:02}  {:02}:{:02}:{:02}", d.year, d.month, d.day, d.h, d.m, d.s);
}

std::string TimeUtils::getLimitActFormatTimeString(int64_t start, int64_t end, bool label) {
  return fmt::format("{}{}—{}", label ? "活动时间：" : "", dayAndTime(start), dayAndTime(end));
}
