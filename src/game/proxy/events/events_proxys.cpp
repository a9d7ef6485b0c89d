#include "game/proxy/events/activity_proxy.h"
#include "game/proxy/events/charge_card_proxy.h"
#include "game/proxy/events/forging_proxy.h"
#include "game/proxy/events/gift_bag_proxy.h"
#include "game/proxy/events/red_bag_proxy.h"
#include "game/proxy/events/vip_supply_proxy.h"
#include "game/proxy/game_proxys.h"

void GameProxys::createEvents() {
  // A line for each.
  proxy<ActivityProxy>();
  proxy<ChargeCardProxy>();
  proxy<GiftBagProxy>();
  proxy<RedBagProxy>();
  proxy<VipSupplyProxy>();
  proxy<ForgingProxy>();
}
