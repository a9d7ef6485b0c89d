#include "game/proxy/world/world_schedule.h"

#include <climits>
#include <cmath>
#include <ctime>

#include "framework/config_data_manager.h"
#include "game/game_config.h"
#include "game/proxy/player/role_proxy.h"
#include "platform/core/whole.h"

namespace {

constexpr int64_t kHour = 3600;
constexpr int kTownWar = 1, kLastAnnounced = 6;    // groups of WorldTimeConfig
enum OpensAt { ON_WEEKDAY = 1, AFTER_HOURS = 2 };  // openTime1: [1, week, weekday] or [2, hours]

std::tm toLocalDate(int64_t time) {
  std::time_t t(time);
  std::tm date{};
  localtime_r(&t, &date);
  return date;
}

// Calendar days. They are counted from noon to noon, which daylight saving can't move to another day.
int daysBetween(std::tm from, std::tm to) {
  for (std::tm* date : {&from, &to}) {
    date->tm_hour = 12;
    date->tm_min = date->tm_sec = 0;
    date->tm_isdst = -1;
  }
  constexpr int maxDays = 100'000;  // even if a server sends an impossible date, the hours still fit an int
  const double seconds = std::difftime(std::mktime(&to), std::mktime(&from));
  return toWhole(std::round(seconds / (24.0 * kHour)), -maxDays, maxDays);
}

struct ComingEvent {
  int startHour = INT_MAX;  // hours after the opening
  int remaining = 0;        // days or hours from now, as the event's text has them
  Row row = {};
};

std::string describeNextEvent(const std::vector<Row>& rows) {
  int64_t opened = proxy<RoleProxy>().getOpenServerTime();
  std::tm opening = toLocalDate(opened);
  std::tm today = toLocalDate(int64_t(GameConfig::run().serverTime));
  int daysOpen = daysBetween(opening, today);
  int hoursOpen = daysOpen * 24 + today.tm_hour - opening.tm_hour;

  ComingEvent next;
  for (const Row& row : rows) {
    const auto& when = row.cells<int>("openTime1");
    if (row.num("group") > kLastAnnounced || when.empty()) continue;

    ComingEvent event;
    if (when[0] == ON_WEEKDAY && when.size() == 3) {
      int week = when[1], weekday = when[2];
      int day = week * 7 + weekday - opening.tm_wday;  // 0: the day of the opening
      event = {day * 24, day - daysOpen, row};
    } else if (when[0] == AFTER_HOURS && when.size() == 2) {
      event = {when[1], when[1] - hoursOpen, row};
    }
    if (event.remaining > 0 && event.startHour < next.startHour) next = event;
  }

  std::string text(next.row.text("openDescribe"));
  const size_t placeholder = text.find("{}");
  if (placeholder != std::string::npos) text.replace(placeholder, 2, std::to_string(next.remaining));
  return text;
}

}  // namespace

std::string WorldSchedule::getWorldTimeConfigAll() {
  return describeNextEvent(ConfigDataManager::filter(ConfigData::WorldTimeConfig, {}));
}

std::string WorldSchedule::getWorldTimeConfig(int group) {
  return describeNextEvent(ConfigDataManager::filter(ConfigData::WorldTimeConfig, {{"group", group}}));
}

bool WorldSchedule::isShowCityWarBtns() {
  Row first = ConfigDataManager::find(ConfigData::WorldTimeConfig, {{"group", kTownWar}});
  const auto& when = first.cells<int>("openTime1");  // wars for towns always begin AFTER_HOURS
  double hoursOpen = (GameConfig::run().serverTime - double(proxy<RoleProxy>().getOpenServerTime())) / kHour;
  return when.size() > 1 && hoursOpen >= when[1];
}
