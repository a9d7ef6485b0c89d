// The VIP boxes.
#include "framework/config_data_manager.h"
#include "game/proxy/events/activity_list.h"
#include "game/proxy/events/vip_box_proxy.h"
#include "server/activities.h"

namespace {

enum Refusal { SHORT = -1, ENDED = -3 };
constexpr int kActivityId = 804;

struct Today {
  std::map<int, int> bought = {{101, 0}, {102, 0}, {103, 0}};  // boxes bought, by type
};

}  // namespace

void addVipBoxRules(World& world) {
  auto info = [&world](int type) {
    return Json{
        {"activityId", kActivityId}, {"boxType", type}, {"boxTimes", world.player.today.of<Today>().bought[type]}};
  };

  world.activities->add({.activityId = kActivityId,
                         .uitype = ActivityDefine::LIMIT_ACTION_VIPBOX_ID,
                         .snapshotField = "vipBoxTimesInfo",
                         .records = [&world, info] {
                           Json all = Json::array();
                           for (const auto& [type, times] : world.player.today.of<Today>().bought)
                             all.push_back(info(type));
                           return all;
                         }});

  world.on(VIPBoxProxy::BUY_BOXES, [&world, info](const Json& request) {
    int type = request["type"], num = request["num"];
    Row box = ConfigDataManager::find(ConfigData::VipBoxConfig,
                                      {{"effectgroup", world.activities->rulesNumber(kActivityId)}, {"type", type}});
    Row limits = ConfigDataManager::find(ConfigData::VipBoxLimitConfig, {{"type", type}});
    if (!world.activities->isOpen(kActivityId) || !box || num < 1) return Json{{"rs", ENDED}};

    int most = limits.num("vip" + std::to_string(world.player.attr(PlayerPowerDefine::POWER_vipLevel)) + "times");
    int& bought = world.player.today.of<Today>().bought[type];
    if (bought + num > most || !world.player.payGold(int64_t(box.num("price")) * num)) return Json{{"rs", SHORT}};

    bought += num;
    RewardItem given = box.cells<RewardItem>("reward").at(0);
    given.num *= num;
    world.player.add(given);
    return Json{{"rs", 0}, {"vipBoxInfo", info(type)}};
  });
}
