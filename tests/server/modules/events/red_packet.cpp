// The red packet's offer.
#include "framework/config_data_manager.h"
#include "game/proxy/events/activity_proxy.h"
#include "server/activities.h"

namespace {

enum Refusal { SHORT = -1, SOLD_OUT = -2, ENDED = -3 };
constexpr int packetId = 803, effect = 1;

}  // namespace

void addRedPacketOfferRules(World& world) {
  auto coins = std::make_shared<int64_t>(800);
  world.activities->add({.activityId = packetId,
                         .uitype = ActivityDefine::LIMIT_ACTION_GIFTGOLD_ID,
                         .name = "红包大礼",
                         .info = "抢得红包，抵扣大礼",
                         .bgIcon = 3,
                         .effectId = effect,
                         .list = "redBagInfo",
                         .record = [coins] {
                           return Json{{"id", packetId}, {"num", *coins}};
                         }});
  world.on(230016, [&world, coins](const Json& request) {
    Row offer = ConfigDataManager::find(ConfigData::RedBagConfig, effect);
    int64_t price = offer.num("price"), covered = std::min<int64_t>(*coins, price * offer.num("discount") / 100);
    if (request["id"] != packetId || !world.activities->isOpen(packetId)) return Json{{"rs", ENDED}};
    if (!world.player.payGold(price - covered)) return Json{{"rs", SHORT}};
    *coins -= covered;
    giveFixed(world.player, offer.cells<int>("reward"));
    return Json{{"rs", 0}};
  });
  // Other players throw some of their coins to everybody.
  world.on(230018, [coins](const Json&) {
    constexpr int share = 60;
    *coins += share;
    return Json{{"rs", 0},
                {"bagid", packetId},
                {"getMoney", share},
                {"rbrInfo", {{{"name", "赵云"}, {"num", 35}}, {{"name", "孙尚香"}, {"num", 88}}}}};
  });
}
