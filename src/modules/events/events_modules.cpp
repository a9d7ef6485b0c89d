#include "game/modules.h"
#include "modules/events/activity_shop/activity_shop_module.h"
#include "modules/events/charge_share/charge_share_module.h"
#include "modules/events/day_recharge/day_recharge_module.h"
#include "modules/events/emperor_award/emperor_award_module.h"
#include "modules/events/parts_god/parts_god_module.h"
#include "modules/events/recharge_rebate/recharge_rebate_module.h"
#include "modules/events/red_packet/red_packet_module.h"
#include "modules/events/vip_box/vip_box_module.h"
#include "modules/events/vip_rebate/vip_rebate_module.h"
#include "modules/subjects.h"

void addEventsModules(ModuleRegistry& modules) {
  // A line for each.
  modules.add<PartsGodModule>(Modules::PartsGodModule);
  modules.add<RedPacketModule>(Modules::RedPacketModule);
  modules.add<VipBoxModule>(Modules::VipBoxModule);
  modules.add<VipRebateModule>(Modules::VipRebateModule);
  modules.add<ChargeShareModule>(Modules::ChargeShareModule);
  modules.add<DayRechargeModule>(Modules::DayRechargeModule);
  modules.add<EmperorAwardModule>(Modules::EmperorAwardModule);
  modules.add<RechargeRebateModule>(Modules::RechargeRebateModule);
  modules.add<ActivityShopModule>(Modules::ActivityShopModule);
}
