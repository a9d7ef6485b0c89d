// The limited activities that pay for recharges: seven days of them, awards and rebates by the day, and the wheel.
#include "framework/config_data_manager.h"
#include "game/proxy/events/activity_proxy.h"
#include "server/activities.h"

namespace {

enum Refusal { SHORT = -1, ENDED = -2, TAKEN = -3 };
constexpr int daysId = 816, awardsId = 808, rebateId = 806, wheelId = 821, effect = 1;
using Power = PlayerPowerDefine;

int64_t today(const World& world) { return world.player.attr(Power::POWER_today_charge); }
bool has(const std::vector<int>& list, int one) { return std::ranges::count(list, one) > 0; }
void give(World& world, const std::vector<int>& fixRewards) {
  for (int id : fixRewards)
    for (const RewardItem& gift : ConfigDataManager::find(ConfigData::FixRewardConfig, id).cells<RewardItem>("reward"))
      world.player.add(gift);
}

// ---- seven days

struct Days {
  int now = 3;
  std::vector<int> charged{1}, taken{};
};
void addDays(World& world) {
  static constexpr int week = 7, target = 150, price = 200;
  auto days = std::make_shared<Days>();
  auto settle = [&world, days] {
    if (today(world) >= target && !has(days->charged, days->now)) days->charged.push_back(days->now);
  };
  world.activities->add({.activityId = daysId,
                         .uitype = ActivityDefine::LIMIT_DAYRECHARGE_ID,
                         .name = "每日充值",
                         .info = "连续充值，天天开箱",
                         .bgIcon = 16,
                         .effectId = effect,
                         .list = "continuousRechargeInfo",
                         .record = [days] {
                           return Json{{"nowDay", days->now}, {"day", days->charged}, {"hasgetId", days->taken}};
                         }});
  world.activities->onPaid.push_back([settle](const PaidOrder&) { settle(); });
  world.onNewDay.push_back([days] { days->now = std::min(days->now + 1, week); });
  world.on(230037, [&world, days](const Json&) {
    if (!world.activities->isOpen(daysId)) return Json{{"rs", ENDED}};
    std::vector<int> missed;
    for (int day = 1; day < days->now; ++day)
      if (!has(days->charged, day)) missed.push_back(day);
    if (missed.empty() || !world.player.payGold(int64_t(missed.size()) * price)) return Json{{"rs", SHORT}};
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
      for (const RewardItem& gift :
           ConfigDataManager::find(ConfigData::DayRewardConfig, id).cells<RewardItem>("reward"))
        world.player.add(gift);
    }
    return Json{{"rs", 0}, {"getRewardId", ids}};
  });
}

// ---- awards, some with a choice

void addAwards(World& world) {
  auto taken = std::make_shared<Json>(Json::array());  // with what was chosen
  world.activities->add({.activityId = awardsId,
                         .uitype = ActivityDefine::LIMIT_ACTION_EMPEROR_AWARD_ID,
                         .name = "帝王封赏",
                         .info = "当日充值，天子有赏",
                         .bgIcon = 8,
                         .effectId = effect,
                         .list = "kindreward",
                         .record = [taken] {
                           Json ids = Json::array();
                           for (const Json& one : *taken) ids.push_back(one["id"]);
                           return Json{{"activityId", awardsId}, {"hasgetId", ids}, {"choiceInfo", *taken}};
                         }});
  world.onNewDay.push_back([taken] { taken->clear(); });
  world.on(230023, [&world, taken](const Json& request) {
    int id = request["id"];
    Row award = ConfigDataManager::find(ConfigData::EmperorEnfeoffsConfig, id);
    std::vector<int> choice = request.value("choiceIds", std::vector<int>());
    for (const Json& one : *taken)
      if (one["id"] == id) return Json{{"rs", TAKEN}};
    Row bonus = ConfigDataManager::find(ConfigData::ChoiceRewardConfig, award.num("bonus"));
    auto isOpen = [&](int one) {
      Row content = ConfigDataManager::find(ConfigData::ChoiceContentConfig, one);
      int attribute = content.num("contype");
      return content.num("group") == bonus.num("rewardID") &&
             (attribute == 0 || world.player.attr(attribute) >= content.num("condition"));
    };
    if (!award || award.num("recharge") > today(world) || int(choice.size()) != bonus.num("choicenum") ||
        !std::ranges::all_of(choice, isOpen))
      return Json{{"rs", SHORT}};
    give(world, award.cells<int>("reward"));
    for (int one : choice)
      for (const RewardItem& gift :
           ConfigDataManager::find(ConfigData::ChoiceContentConfig, one).cells<RewardItem>("reward"))
        world.player.add(gift);
    taken->push_back({{"id", id}, {"choiceIds", choice}});
    return Json{{"rs", 0}, {"id", id}, {"choiceIds", choice}};
  });
}

// ---- rebates by steps, and one for all

struct Rebates {
  int64_t all = 0;
  std::vector<int> taken{};
  bool isAllTaken = false;
};
void addRebates(World& world) {
  constexpr int daily = 101;
  auto rebates = std::make_shared<Rebates>();
  world.activities->add(
      {.activityId = rebateId,
       .uitype = ActivityDefine::ACTIVITY_CONDITION_VIP_GO_TYPE,
       .name = "贵族返利",
       .info = "充值越多，返利越厚",
       .bgIcon = 6,
       .effectId = effect,
       .list = "vipgoInfoData",
       .record = [&world, rebates] {
         Json tiers = Json::array();
         for (Row row : ConfigDataManager::filter(ConfigData::VipGoConfig, {{"type", daily}}))
           tiers.push_back({{"effctid", row.num("ID")}, {"isGet", int(has(rebates->taken, row.num("ID")))}});
         return Json{{"activityid", rebateId},
                     {"num", today(world)},
                     {"allnum", rebates->all},
                     {"allnumGet", int(rebates->isAllTaken)},
                     {"vipgoinfo", tiers}};
       }});
  world.activities->onPaid.push_back([&world, rebates](const PaidOrder& order) {
    rebates->all += order.gold;
    world.push(230020, {{"num", today(world)}, {"allnum", rebates->all}});
  });
  world.onNewDay.push_back([rebates] { rebates->taken.clear(); });
  world.on(230021, [&world, rebates](const Json& request) {
    Row tier = ConfigDataManager::find(ConfigData::VipGoConfig, int(request["id"]));
    bool isDaily = tier.num("type") == daily;
    if (isDaily ? has(rebates->taken, request["id"]) : rebates->isAllTaken) return Json{{"rs", TAKEN}};
    if (!tier || (isDaily ? today(world) : rebates->all) < tier.num("charge")) return Json{{"rs", SHORT}};
    give(world, tier.cells<int>("reward"));
    if (!isDaily) {
      rebates->isAllTaken = true;
      return Json{{"rs", 0}, {"allnumGet", 1}};
    }
    rebates->taken.push_back(request["id"]);
    return Json{{"rs", 0}, {"info", {{"effctid", request["id"]}, {"isGet", 1}}}};
  });
}

// ---- the wheel

struct Wheel {
  int64_t gold = 0;
  int target = 0, percent = 0, turns = 0;
  Json info() const {
    return {{"activityId", wheelId},
            {"currentGold", gold},
            {"condition", target},
            {"rebate", percent},
            {"freeTime", turns}};
  }
};
void addWheel(World& world) {
  constexpr int most = 10;
  auto wheel = std::make_shared<Wheel>();
  world.activities->add({.activityId = wheelId,
                         .uitype = ActivityDefine::LIMIT_RECHARGEREBATE_ID,
                         .name = "充值返利",
                         .info = "转动轮盘，充值有返",
                         .bgIcon = 21,
                         .effectId = effect,
                         .list = "rechargeInfos",
                         .record = [wheel] { return wheel->info(); }});
  world.activities->onPaid.push_back([&world, wheel](const PaidOrder& order) {
    if (wheel->target == 0) return;
    wheel->gold += order.gold;
    world.push(230052, {{"info", wheel->info()}});
  });
  world.on(230050, [&world, wheel](const Json&) {
    if (!world.activities->isOpen(wheelId)) return Json{{"rs", ENDED}};
    if (wheel->turns >= most) return Json{{"rs", SHORT}};
    auto targets = ConfigDataManager::filter(ConfigData::RechargeConditionConfig, {{"conditionID", effect}});
    auto parts = ConfigDataManager::filter(ConfigData::RechargeScaleConfig, {{"rewardID", effect}});
    size_t turn = size_t(wheel->turns++);
    wheel->gold = 0;
    wheel->target = targets[(turn * 3 + 1) % targets.size()].num("conditionTime");
    wheel->percent = parts[(turn * 7 + 2) % parts.size()].num("reward");
    return Json{{"rs", 0}, {"activityId", wheelId}, {"info", wheel->info()}};
  });
  world.on(230051, [&world, wheel](const Json&) {
    if (wheel->target == 0 || wheel->gold < wheel->target) return Json{{"rs", SHORT}, {"activityId", wheelId}};
    world.player.add(Power::POWER_gold, int64_t(wheel->target) * wheel->percent / 100);
    wheel->gold = wheel->target = wheel->percent = 0;
    return Json{{"rs", 0}, {"activityId", wheelId}};
  });
}

}  // namespace

void addRechargeAwardRules(World& world) {
  addDays(world);
  addAwards(world);
  addRebates(world);
  addWheel(world);
}
