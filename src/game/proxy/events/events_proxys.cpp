#include "game/proxy/events/activity_proxy.h"
#include "game/proxy/events/bless_proxy.h"
#include "game/proxy/events/broad_seal_proxy.h"
#include "game/proxy/events/change_luck_proxy.h"
#include "game/proxy/events/charge_card_proxy.h"
#include "game/proxy/events/consort_proxy.h"
#include "game/proxy/events/cooking_proxy.h"
#include "game/proxy/events/exam_activity_proxy.h"
#include "game/proxy/events/forging_proxy.h"
#include "game/proxy/events/gift_bag_proxy.h"
#include "game/proxy/events/laba_proxy.h"
#include "game/proxy/events/red_bag_proxy.h"
#include "game/proxy/events/rich_manor_proxy.h"
#include "game/proxy/events/smash_egg_proxy.h"
#include "game/proxy/events/squib_proxy.h"
#include "game/proxy/events/turntable_proxy.h"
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
  proxy<ProvincialExamProxy>();
  proxy<PalaceExamProxy>();
  proxy<ChangeLuckProxy>();
  proxy<LabaProxy>();
  proxy<RichManorProxy>();
  proxy<SmashEggProxy>();
  proxy<SquibProxy>();
  proxy<TurnTableProxy>();
  proxy<BlessProxy>();
  proxy<BroadSealProxy>();
  proxy<ConsortProxy>();
  proxy<CookingProxy>();
}
