// The red packet's offer. Coins that other players throw to everybody pay a part of its price.
#include "framework/config_data_manager.h"
#include "game/proxy/events/activity_list.h"
#include "game/proxy/events/red_bag_proxy.h"
#include "game/proxy/events/red_packet_proxy.h"
#include "game/proxy/social/chat_proxy.h"
#include "server/activities.h"
#include "server/modules/social/chat.h"

namespace {

enum Refusal { SHORT = -1, ENDED = -3 };
constexpr int kActivityId = 803;

// Prepares a packet of coins. Somebody throws it ten minutes later: the chat says so, and then comes the next one.
void planPacket(World& world, const std::shared_ptr<std::map<int64_t, Json>>& packets) {
  constexpr int pause = 600;
  int64_t id = int64_t(packets->size()) + 1;
  (*packets)[id] = {{{"name", "吕布"}, {"num", 35}}, {{"name", "孙尚香"}, {"num", 88}}};
  world.after(pause, [&world, packets, id] {
    if (world.activities->isOpen(kActivityId)) {
      Json line =
          chatLine(world, "吕布", ChatChannel::WORLD,
                   "{{txt = '吕布'}, {txt = '抛出红包，[点击抢夺]', color = '#ff8a2b', isUnderLine = 1, data = " +
                       std::to_string(id) + "}}");
      line.update({{"playerId", "0"}, {"name", noticeName}, {"extendValue", ChatInfo::SERVERS_PACKET}});
      sayInChannel(world, line);
    }
    planPacket(world, packets);
  });
}

}  // namespace

void addRedPacketOfferRules(World& world) {
  auto coins = std::make_shared<int64_t>(hasPaidBefore(world) ? 800 : 0);
  world.activities->add({.activityId = kActivityId,
                         .uitype = ActivityDefine::LIMIT_ACTION_GIFTGOLD_ID,
                         .snapshotField = "redBagInfo",
                         .records = [coins] { return Json{{"id", kActivityId}, {"num", *coins}}; },
                         .beginAnew = anew(coins)});

  world.on(RedPacketProxy::BUY, [&world, coins](const Json& request) {
    Row offer = ConfigDataManager::find(ConfigData::RedBagConfig, world.activities->rulesNumber(kActivityId));
    int64_t price = offer.num("price"), covered = std::min<int64_t>(*coins, price * offer.num("discount") / 100);
    if (request["id"] != kActivityId || !world.activities->isOpen(kActivityId)) return Json{{"rs", ENDED}};
    if (!world.player.payGold(price - covered)) return Json{{"rs", SHORT}};

    *coins -= covered;
    world.player.add(fixedRewards(offer.cells<int>("reward")));
    return Json{{"rs", 0}};
  });

  auto packets = std::make_shared<std::map<int64_t, Json>>();  // by packet: what was taken out of it
  world.beforeLogin.push_back([&world, packets] {
    if (packets->empty()) planPacket(world, packets);
  });

  world.on(RedBagProxy::GRAB_SERVERS_PACKET,
           [&world, coins, packets, hadFrom = std::set<int64_t>()](const Json& request) mutable {
             constexpr int share = 60;  // the player gets one from each packet
             auto packet = packets->find(number(request["Id"]));
             if (packet == packets->end()) return Json{{"rs", ENDED}};

             Json& taken = packet->second;
             const bool isNew = hadFrom.insert(packet->first).second;
             if (isNew) {
               *coins += share;
               taken.push_back({{"name", world.player.name()}, {"num", share}});
             }
             return Json{{"rs", 0}, {"bagid", kActivityId}, {"getMoney", isNew ? share : 0}, {"rbrInfo", taken}};
           });
}
