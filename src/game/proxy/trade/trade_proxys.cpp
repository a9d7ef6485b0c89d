#include "game/proxy/game_proxys.h"
#include "game/proxy/trade/gift_bag_proxy.h"
#include "game/proxy/trade/vip_supply_proxy.h"

void GameProxys::createTrade() {
  // A line for each proxy of the subject.
  proxy<GiftBagProxy>();
  proxy<VipSupplyProxy>();
}
