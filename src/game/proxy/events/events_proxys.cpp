#include "game/proxy/events/activity_proxy.h"
#include "game/proxy/events/activity_rank_proxy.h"
#include "game/proxy/events/activity_shop_proxy.h"
#include "game/proxy/events/broad_seal_proxy.h"
#include "game/proxy/events/change_luck_proxy.h"
#include "game/proxy/events/charge_card_proxy.h"
#include "game/proxy/events/charge_share_proxy.h"
#include "game/proxy/events/collect_bless_proxy.h"
#include "game/proxy/events/consort_proxy.h"
#include "game/proxy/events/cooking_wine_proxy.h"
#include "game/proxy/events/day_recharge_proxy.h"
#include "game/proxy/events/day_turntable_proxy.h"
#include "game/proxy/events/emperor_award_proxy.h"
#include "game/proxy/events/exams_proxy.h"
#include "game/proxy/events/general_and_soldier_proxy.h"
#include "game/proxy/events/jing_jue_city_proxy.h"
#include "game/proxy/events/legion_rich_proxy.h"
#include "game/proxy/events/limited_activity_proxy.h"
#include "game/proxy/events/lion_turntable_proxy.h"
#include "game/proxy/events/luck_turntable_proxy.h"
#include "game/proxy/events/martial_teach_proxy.h"
#include "game/proxy/events/open_server_gift_proxy.h"
#include "game/proxy/events/parts_god_proxy.h"
#include "game/proxy/events/pull_bar_proxy.h"
#include "game/proxy/events/recharge_rebate_proxy.h"
#include "game/proxy/events/red_bag_proxy.h"
#include "game/proxy/events/red_packet_proxy.h"
#include "game/proxy/events/rich_village_proxy.h"
#include "game/proxy/events/smash_egg_proxy.h"
#include "game/proxy/events/spring_squib_proxy.h"
#include "game/proxy/events/vip_box_proxy.h"
#include "game/proxy/events/vip_rebate_proxy.h"
#include "game/proxy/game_proxys.h"

void GameProxys::createEvents() {
  // A line for each proxy of the subject.
  proxy<ActivityProxy>();
  proxy<LimitedActivityProxy>();
  proxy<ActivityRankProxy>();
  proxy<OpenServerGiftProxy>();
  proxy<ChargeCardProxy>();
  proxy<RedBagProxy>();
  proxy<ForgingProxy>();
  proxy<LionTurntableProxy>();
  proxy<LegionRichProxy>();
  proxy<MartialTeachProxy>();
  proxy<JingJueCityProxy>();
  proxy<GeneralAndSoldierProxy>();
  proxy<LuckTurntableProxy>();
  proxy<RedPacketProxy>();
  proxy<LegionShareProxy>();
  proxy<ActivityShopProxy>();
  proxy<VIPBoxProxy>();
  proxy<VipRebateProxy>();
  proxy<DayRechargeProxy>();
  proxy<EmperorAwardProxy>();
  proxy<RechargeRebateProxy>();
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
