// Each turn of a wheel draws how much gold the player has to buy, and how many percent of it he then gets back.
#include "framework/config_data_manager.h"
#include "game/proxy/events/activity_list.h"
#include "game/proxy/events/recharge_rebate_proxy.h"
#include "server/activities.h"

namespace {

using enum RechargeRebateProxy::Command;
enum Refusal { SHORT = -1, ENDED = -2 };
constexpr int kActivityId = 821, kEffect = 1;

using Power = PlayerPowerDefine;

struct Wheel {
  int64_t gold = 0;  // what the player has bought since the last turn
  int target = 0;    // what he has to buy; 0: the wheel hasn't been turned
  int percent = 0;   // how much of it he then gets back
  int turns = 0;
  bool isReady() const { return target > 0 && gold >= target; }
  int64_t won() const { return int64_t(target) * percent / 100; }
  Json info() const {
    return {{"activityId", kActivityId},
            {"currentGold", gold},
            {"condition", target},
            {"rebate", percent},
            {"freeTime", turns}};
  }
};

}  // namespace

void addRechargeRebateRules(World& world) {
  auto wheel = std::make_shared<Wheel>();
  world.activities->add({.activityId = kActivityId,
                         .uitype = ActivityDefine::LIMIT_RECHARGEREBATE_ID,
                         .effectId = kEffect,
                         .snapshotField = "rechargeInfos",
                         .records = [wheel] { return wheel->info(); },
                         .mailedAtEnd =
                             [wheel] {
                               std::vector<RewardItem> left;
                               if (wheel->isReady())
                                 left.push_back({GamePowerConfig::Resource, Power::POWER_gold, wheel->won()});
                               return left;
                             },
                         .beginAnew = anew(wheel)});

  world.activities->onPaid.push_back([&world, wheel](const PaidOrder& order) {
    if (wheel->target == 0 || !world.activities->isOpen(kActivityId)) return;
    wheel->gold += order.gold;
    world.push(WHEEL_CHANGED, {{"info", wheel->info()}});
  });

  world.on(TURN_WHEEL, [&world, wheel](const Json&) {
    if (!world.activities->isOpen(kActivityId)) return Json{{"rs", ENDED}};
    Row rules = ConfigDataManager::find(ConfigData::RechargeRebateConfig, {{"effectID", kEffect}});
    if (wheel->turns >= rules.num("freeTime")) return Json{{"rs", SHORT}};

    auto targets = ConfigDataManager::filter(ConfigData::RechargeConditionConfig, {{"conditionID", kEffect}});
    auto parts = ConfigDataManager::filter(ConfigData::RechargeScaleConfig, {{"rewardID", kEffect}});
    const auto turn = size_t(wheel->turns);
    ++wheel->turns;

    wheel->gold = 0;
    // Another target and another part each time, and tests know which.
    wheel->target = targets[(turn * 3 + 1) % targets.size()].num("conditionTime");
    wheel->percent = parts[(turn * 7 + 2) % parts.size()].num("reward");
    return Json{{"rs", 0}, {"activityId", kActivityId}, {"info", wheel->info()}};
  });

  world.on(TAKE_REBATE, [&world, wheel](const Json&) {
    if (!wheel->isReady()) return Json{{"rs", SHORT}, {"activityId", kActivityId}};
    world.player.add({GamePowerConfig::Resource, Power::POWER_gold, wheel->won()});
    wheel->gold = wheel->target = wheel->percent = 0;
    return Json{{"rs", 0}, {"activityId", kActivityId}};
  });
}
