// Rebates by steps, and one for all recharges together.
#include "framework/config_data_manager.h"
#include "game/proxy/events/activity_list.h"
#include "game/proxy/events/vip_rebate_proxy.h"
#include "server/activities.h"

namespace {

enum Refusal { SHORT = -1, TAKEN = -3 };
constexpr int kActivityId = 806, kEffect = 1;

struct Rebates {
  int64_t all = 0;          // gold, since the activity began
  bool isAllTaken = false;  // the large rebate was taken
};
struct Today {
  std::set<int> taken;
};

}  // namespace

void addVipRebateRules(World& world) {
  static constexpr int daily = 101;
  auto rebates = std::make_shared<Rebates>();
  world.activities->add(
      {.activityId = kActivityId,
       .uitype = ActivityDefine::ACTIVITY_CONDITION_VIP_GO_TYPE,
       .effectId = kEffect,
       .snapshotField = "vipgoInfoData",
       .records =
           [&world, rebates] {
             Json tiers = Json::array();
             for (Row row : ConfigDataManager::filter(ConfigData::VipGoConfig, {{"type", daily}})) {
               tiers.push_back({{"effctid", row.num("ID")},
                                {"isGet", int(world.player.today.of<Today>().taken.contains(row.num("ID")))}});
             }
             return Json{{"activityid", kActivityId},
                         {"num", paidToday(world)},
                         {"allnum", rebates->all},
                         {"allnumGet", int(rebates->isAllTaken)},
                         {"vipgoinfo", tiers}};
           },
       .takeRestOfDay =
           [&world] {
             std::vector<RewardItem> left;
             std::set<int>& taken = world.player.today.of<Today>().taken;
             for (Row tier : ConfigDataManager::filter(ConfigData::VipGoConfig, {{"type", daily}})) {
               if (taken.contains(tier.num("ID")) || paidToday(world) < tier.num("charge")) continue;
               taken.insert(tier.num("ID"));
               append(left, fixedRewards(tier.cells<int>("reward")));
             }
             return left;
           },
       .mailedAtEnd =
           [rebates] {
             std::vector<RewardItem> left;
             for (Row tier : ConfigDataManager::table(ConfigData::VipGoConfig)) {
               if (tier.num("type") != daily && !rebates->isAllTaken && rebates->all >= tier.num("charge"))
                 append(left, fixedRewards(tier.cells<int>("reward")));
             }
             return left;
           },
       .beginAnew = anew(rebates)});

  world.activities->onPaid.push_back([&world, rebates](const PaidOrder& order) {
    if (!world.activities->isOpen(kActivityId)) return;
    rebates->all += order.gold;
    world.push(VipRebateProxy::RECHARGED, {{"num", paidToday(world)}, {"allnum", rebates->all}});
  });

  world.on(VipRebateProxy::TAKE_REBATE, [&world, rebates](const Json& request) {
    Row tier = ConfigDataManager::find(ConfigData::VipGoConfig, int(request["id"]));
    bool isDaily = tier.num("type") == daily;
    std::set<int>& taken = world.player.today.of<Today>().taken;

    const bool isTaken = isDaily ? taken.contains(request["id"]) : rebates->isAllTaken;
    const int64_t paid = isDaily ? paidToday(world) : rebates->all;
    if (isTaken) return Json{{"rs", TAKEN}};
    if (!tier || paid < tier.num("charge")) return Json{{"rs", SHORT}};

    world.player.add(fixedRewards(tier.cells<int>("reward")));
    if (!isDaily) {
      rebates->isAllTaken = true;
      return Json{{"rs", 0}, {"allnumGet", 1}};
    }
    taken.insert(tier.num("ID"));
    return Json{{"rs", 0}, {"info", {{"effctid", request["id"]}, {"isGet", 1}}}};
  });
}
