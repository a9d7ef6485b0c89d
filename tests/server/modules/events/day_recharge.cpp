// Seven days of recharging.
#include "framework/config_data_manager.h"
#include "game/proxy/events/activity_list.h"
#include "server/activities.h"

namespace {

enum Refusal { SHORT = -1, ENDED = -2, TAKEN = -3 };
constexpr int daysId = 816, effect = 1;

using Power = PlayerPowerDefine;

int64_t today(const World& world) { return world.player.attr(Power::POWER_today_charge); }

bool has(const std::vector<int>& list, int one) { return std::ranges::count(list, one) > 0; }

struct Days {
  int now = 1;
  std::vector<int> charged{}, taken{};
};

}  // namespace

void addDayRechargeRules(World& world) {
  static constexpr int week = 7;
  auto rules = [] { return ConfigDataManager::find(ConfigData::DayRechargeConfig, effect); };
  auto days = std::make_shared<Days>();
  auto settle = [&world, days, rules] {
    if (today(world) >= rules().num("rechargeLimit") && !has(days->charged, days->now))
      days->charged.push_back(days->now);
  };
  world.activities->add(
      {.activityId = daysId,
       .uitype = ActivityDefine::LIMIT_DAYRECHARGE_ID,
       .name = "每日充值",
       .info = "连续充值，天天开箱",
       .bgIcon = 16,
       .effectId = effect,
       .list = "continuousRechargeInfo",
       .record =
           [days] {
             return Json{{"nowDay", days->now}, {"day", days->charged}, {"hasgetId", days->taken}};
           },
       .close =
           [days] {
             std::vector<RewardItem> left;
             for (Row chest : ConfigDataManager::filter(ConfigData::DayRewardConfig, {{"rewardGroup", effect}}))
               if (!has(days->taken, chest.num("ID")) && chest.num("day") <= int(days->charged.size()))
                 join(left, chest.cells<RewardItem>("reward"));
             *days = {};
             return left;
           }});
  world.activities->onPaid.push_back([settle](const PaidOrder&) { settle(); });
  world.onNewDay.push_back([&world, days] {
    if (world.activities->isOpen(daysId)) days->now = std::min(days->now + 1, week);
  });
  world.on(230037, [&world, days, rules](const Json&) {
    if (!world.activities->isOpen(daysId)) return Json{{"rs", ENDED}};
    std::vector<int> missed;
    for (int day = 1; day < days->now; ++day)
      if (!has(days->charged, day)) missed.push_back(day);
    if (missed.empty() || !world.player.payGold(int64_t(missed.size()) * rules().num("retroactivePrice")))
      return Json{{"rs", SHORT}};
    days->charged.insert(days->charged.end(), missed.begin(), missed.end());
    return Json{{"rs", 0}};
  });
  world.on(230038, [&world, days](const Json& request) {
    std::vector<int> ids = request["getRewardId"];
    for (int id : ids) {
      Row row = ConfigDataManager::find(ConfigData::DayRewardConfig, id);
      if (has(days->taken, id)) return Json{{"rs", TAKEN}};
      if (row.num("day") > int(days->charged.size())) return Json{{"rs", SHORT}};
    }
    for (int id : ids) {
      days->taken.push_back(id);
      world.player.add(ConfigDataManager::find(ConfigData::DayRewardConfig, id).cells<RewardItem>("reward"));
    }
    return Json{{"rs", 0}, {"getRewardId", ids}};
  });
}
