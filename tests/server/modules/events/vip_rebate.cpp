// Rebates by steps, and one for all recharges together.
#include "framework/config_data_manager.h"
#include "game/proxy/events/activity_list.h"
#include "server/activities.h"

namespace {

enum Refusal { SHORT = -1, ENDED = -2, TAKEN = -3 };
constexpr int rebateId = 806, effect = 1;

using Power = PlayerPowerDefine;

int64_t today(const World& world) { return world.player.attr(Power::POWER_today_charge); }

bool has(const std::vector<int>& list, int one) { return std::ranges::count(list, one) > 0; }

struct Rebates {
  int64_t all = 0;
  bool isAllTaken = false;
};
struct Today {
  std::vector<int> taken;
};

}  // namespace

void addVipRebateRules(World& world) {
  static constexpr int daily = 101;
  auto rebates = std::make_shared<Rebates>();
  world.activities->add(
      {.activityId = rebateId,
       .uitype = ActivityDefine::ACTIVITY_CONDITION_VIP_GO_TYPE,
       .name = "VIP返利",
       .info = "充值越多，返利越厚",
       .bgIcon = 6,
       .effectId = effect,
       .list = "vipgoInfoData",
       .record =
           [&world, rebates] {
             Json tiers = Json::array();
             for (Row row : ConfigDataManager::filter(ConfigData::VipGoConfig, {{"type", daily}}))
               tiers.push_back({{"effctid", row.num("ID")},
                                {"isGet", int(has(world.player.today.of<Today>().taken, row.num("ID")))}});
             return Json{{"activityid", rebateId},
                         {"num", today(world)},
                         {"allnum", rebates->all},
                         {"allnumGet", int(rebates->isAllTaken)},
                         {"vipgoinfo", tiers}};
           },
       .endDay =
           [&world] {
             std::vector<RewardItem> left;
             std::vector<int>& taken = world.player.today.of<Today>().taken;
             for (Row tier : ConfigDataManager::filter(ConfigData::VipGoConfig, {{"type", daily}})) {
               if (has(taken, tier.num("ID")) || today(world) < tier.num("charge")) continue;
               taken.push_back(tier.num("ID"));
               join(left, fixed(tier.cells<int>("reward")));
             }
             return left;
           },
       .close =
           [rebates] {
             std::vector<RewardItem> left;
             for (Row tier : ConfigDataManager::table(ConfigData::VipGoConfig))
               if (tier.num("type") != daily && !rebates->isAllTaken && rebates->all >= tier.num("charge"))
                 join(left, fixed(tier.cells<int>("reward")));
             *rebates = {};
             return left;
           }});
  world.activities->onPaid.push_back([&world, rebates](const PaidOrder& order) {
    if (!world.activities->isOpen(rebateId)) return;
    rebates->all += order.gold;
    world.push(230020, {{"num", today(world)}, {"allnum", rebates->all}});
  });
  world.on(230021, [&world, rebates](const Json& request) {
    Row tier = ConfigDataManager::find(ConfigData::VipGoConfig, int(request["id"]));
    bool isDaily = tier.num("type") == daily;
    std::vector<int>& taken = world.player.today.of<Today>().taken;
    if (isDaily ? has(taken, request["id"]) : rebates->isAllTaken) return Json{{"rs", TAKEN}};
    if (!tier || (isDaily ? today(world) : rebates->all) < tier.num("charge")) return Json{{"rs", SHORT}};
    world.player.add(fixed(tier.cells<int>("reward")));
    if (!isDaily) {
      rebates->isAllTaken = true;
      return Json{{"rs", 0}, {"allnumGet", 1}};
    }
    taken.push_back(request["id"]);
    return Json{{"rs", 0}, {"info", {{"effctid", request["id"]}, {"isGet", 1}}}};
  });
}
