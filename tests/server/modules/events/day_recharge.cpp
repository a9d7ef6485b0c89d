// Seven days of recharging.
#include "framework/config_data_manager.h"
#include "game/proxy/events/activity_list.h"
#include "game/proxy/events/day_recharge_proxy.h"
#include "server/activities.h"

namespace {

enum Refusal { SHORT = -1, ENDED = -2, TAKEN = -3 };
constexpr int kActivityId = 816, kEffect = 1;

struct Days {
  int now = 1;
  std::set<int> charged{};  // the days on which enough was paid
  std::set<int> taken{};    // ids of the chests that the player has opened
  // Today counts as soon as enough was paid, also before the activity began.
  void countToday(const World& world, Row rules) {
    if (paidToday(world) >= rules.num("rechargeLimit")) charged.insert(now);
  }
};

}  // namespace

void addDayRechargeRules(World& world) {
  static constexpr int week = 7;
  auto rules = [] { return ConfigDataManager::find(ConfigData::DayRechargeConfig, kEffect); };
  auto days = std::make_shared<Days>();

  world.activities->add(
      {.activityId = kActivityId,
       .uitype = ActivityDefine::LIMIT_DAYRECHARGE_ID,
       .effectId = kEffect,
       .snapshotField = "continuousRechargeInfo",
       .records =
           [&world, days, rules] {
             days->countToday(world, rules());
             return Json{{"nowDay", days->now}, {"day", days->charged}, {"hasgetId", days->taken}};
           },
       .mailedAtEnd =
           [days] {
             std::vector<RewardItem> left;
             for (Row chest : ConfigDataManager::filter(ConfigData::DayRewardConfig, {{"rewardGroup", kEffect}})) {
               if (!days->taken.contains(chest.num("ID")) && chest.num("day") <= int(days->charged.size()))
                 append(left, chest.cells<RewardItem>("reward"));
             }
             return left;
           },
       .beginAnew = anew(days)});

  world.afterEach.push_back([&world, days, rules] {
    if (world.activities->isOpen(kActivityId)) days->countToday(world, rules());
  });

  world.onNewDay.push_back([&world, days] {
    if (world.activities->isOpen(kActivityId)) days->now = std::min(days->now + 1, week);
  });

  world.on(DayRechargeProxy::CATCH_UP, [&world, days, rules](const Json&) {
    if (!world.activities->isOpen(kActivityId)) return Json{{"rs", ENDED}};

    std::vector<int> missed;
    for (int day = 1; day < days->now; ++day)
      if (!days->charged.contains(day)) missed.push_back(day);
    if (missed.empty() || !world.player.payGold(int64_t(missed.size()) * rules().num("retroactivePrice")))
      return Json{{"rs", SHORT}};

    days->charged.insert(missed.begin(), missed.end());
    return Json{{"rs", 0}};
  });

  world.on(DayRechargeProxy::TAKE_REWARDS, [&world, days](const Json& request) {
    std::vector<int> ids = request["getRewardId"];
    for (int id : ids) {
      Row row = ConfigDataManager::find(ConfigData::DayRewardConfig, id);
      if (days->taken.contains(id)) return Json{{"rs", TAKEN}};
      if (row.num("day") > int(days->charged.size())) return Json{{"rs", SHORT}};
    }

    for (int id : ids) {
      const bool isNew = days->taken.insert(id).second;  // a request may name a chest twice
      if (isNew) world.player.add(ConfigDataManager::find(ConfigData::DayRewardConfig, id).cells<RewardItem>("reward"));
    }
    return Json{{"rs", 0}, {"getRewardId", ids}};
  });
}
