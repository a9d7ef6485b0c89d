#include "game/proxy/world/world_schedule.h"

#include <algorithm>
#include <climits>
#include <cmath>
#include <ctime>

#include "framework/config_data_manager.h"
#include "game/game_config.h"
#include "game/proxy/player/role_proxy.h"
#include "platform/core/whole.h"

namespace {

constexpr int64_t kHour = 3600;
constexpr int kTownWar = 1, kLastAnnounced = 6;  // groups of WorldTimeConfig
enum When { ON_WEEKDAY = 1, AFTER_HOURS = 2 };   // openTime1: [1, week, weekday] or [2, hours]

std::tm local(int64_t time) {
  std::time_t t(time);
  std::tm date{};
  localtime_r(&t, &date);
  return date;
}

// Calendar days: noon is in the same day whatever daylight saving does.
int daysBetween(std::tm from, std::tm to) {
  for (std::tm* date : {&from, &to}) {
    date->tm_hour = 12;
    date->tm_min = date->tm_sec = 0;
    date->tm_isdst = -1;
  }
  constexpr int most = 100'000;  // even if a server tells an impossible date, the hours still fit an int
  const double seconds = std::difftime(std::mktime(&to), std::mktime(&from));
  return toWhole(std::round(seconds / (24.0 * kHour)), -most, most);
}

struct Coming {
  int at = INT_MAX;  // hours after the opening
  int left = 0;      // days or hours from now, as its words say
  Row event = {};
};

std::string nextOf(const std::vector<Row>& events) {
  int64_t opened = proxy<RoleProxy>().getOpenServerTime();
  std::tm opening = local(opened);
  std::tm today = local(int64_t(GameConfig::run().serverTime));
  int days = daysBetween(opening, today);
  int hours = days * 24 + today.tm_hour - opening.tm_hour;

  Coming next;
  for (const Row& row : events) {
    const auto& when = row.cells<int>("openTime1");
    if (row.num("group") > kLastAnnounced || when.empty()) continue;

    Coming event;
    if (when[0] == ON_WEEKDAY && when.size() == 3) {
      int day = when[1] * 7 + when[2] - opening.tm_wday;
      event = {day * 24, day - days, row};
    } else if (when[0] == AFTER_HOURS && when.size() == 2) {
      event = {when[1], when[1] - hours, row};
    }
    if (event.left > 0 && event.at < next.at) next = event;
  }

  std::string text(next.event.text("openDescribe"));
  if (size_t number = text.find("{}"); number != std::string::npos) text.replace(number, 2, std::to_string(next.left));
  return text;
}

}  // namespace

std::string WorldSchedule::getWorldTimeConfigAll() {
  return nextOf(ConfigDataManager::filter(ConfigData::WorldTimeConfig, {}));
}

std::string WorldSchedule::getWorldTimeConfig(int group) {
  return nextOf(ConfigDataManager::filter(ConfigData::WorldTimeConfig, {{"group", group}}));
}

bool WorldSchedule::isShowCityWarBtns() {
  Row first = ConfigDataManager::find(ConfigData::WorldTimeConfig, {{"group", kTownWar}});
  const auto& when = first.cells<int>("openTime1");  // wars for towns always begin AFTER_HOURS
  double hours = (GameConfig::run().serverTime - double(proxy<RoleProxy>().getOpenServerTime())) / kHour;
  return when.size() > 1 && hours >= when[1];
}
