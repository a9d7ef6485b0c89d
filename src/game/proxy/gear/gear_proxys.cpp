#include "game/proxy/game_proxys.h"
#include "game/proxy/gear/consigliere_proxy.h"
#include "game/proxy/gear/equip_proxy.h"
#include "game/proxy/gear/hero_treasure_proxy.h"
#include "game/proxy/gear/lottery_proxy.h"
#include "game/proxy/gear/parts_proxy.h"

void GameProxys::createGear() {
  // A line for each proxy of the subject.
  proxy<ConsigliereProxy>();
  proxy<EquipProxy>();
  proxy<HeroTreasureProxy>();
  proxy<LotteryProxy>();
  proxy<PartsProxy>();
}
