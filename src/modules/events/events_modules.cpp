#include "game/modules/events.h"
#include "modules/events/activity_center/activity_center_module.h"
#include "modules/events/activity_rank/activity_rank_module.h"
#include "modules/events/activity_shop/activity_shop_module.h"
#include "modules/events/broad_seal/broad_seal_module.h"
#include "modules/events/change_luck/change_luck_module.h"
#include "modules/events/charge_share/charge_share_module.h"
#include "modules/events/collect_bless/collect_bless_module.h"
#include "modules/events/consort/consort_module.h"
#include "modules/events/cooking_wine/cooking_wine_module.h"
#include "modules/events/day_recharge/day_recharge_module.h"
#include "modules/events/day_turntable/day_turntable_module.h"
#include "modules/events/emperor_award/emperor_award_module.h"
#include "modules/events/exams/exam_modules.h"
#include "modules/events/game_activity/game_activity_module.h"
#include "modules/events/general_and_soldier/general_and_soldier_module.h"
#include "modules/events/jing_jue_city/jing_jue_city_module.h"
#include "modules/events/legion_rich/legion_rich_module.h"
#include "modules/events/martial_teach/martial_teach_module.h"
#include "modules/events/open_server_gift/open_server_gift_module.h"
#include "modules/events/parts_god/parts_god_module.h"
#include "modules/events/pull_bar/pull_bar_module.h"
#include "modules/events/recharge_rebate/recharge_rebate_module.h"
#include "modules/events/red_packet/red_packet_module.h"
#include "modules/events/rich_village/rich_village_module.h"
#include "modules/events/smash_egg/smash_egg_module.h"
#include "modules/events/spring_squib/spring_squib_module.h"
#include "modules/events/tiger_machine/tiger_machine_module.h"
#include "modules/events/turntable/lion_turntable_module.h"
#include "modules/events/turntable/luck_turntable_module.h"
#include "modules/events/vip_box/vip_box_module.h"
#include "modules/events/vip_rebate/vip_rebate_module.h"
#include "modules/subjects.h"

void addEventsModules(ModuleRegistry& modules) {
  // One line for each screen.
  modules.add<ActivityCenterModule>(Modules::ActivityCenterModule);
  modules.add<ActivityRankModule>(Modules::ActivityRankModule);
  modules.add<OpenServerGiftModule>(Modules::OpenServerGiftModule);
  modules.add<GameActivityModule>(Modules::GameActivityModule);
  modules.add<LionTurntableModule>(Modules::LionTurntableModule);
  modules.add<LuckTurntableModule>(Modules::LuckTurntableModule);
  modules.add<GeneralAndSoldierModule>(Modules::GeneralAndSoldierModule);
  modules.add<JingJueCityModule>(Modules::JingJueCityModule);
  modules.add<MartialTeachModule>(Modules::MartialTeachModule);
  modules.add<LegionRichModule>(Modules::LegionRichModule);
  modules.add<PartsGodModule>(Modules::PartsGodModule);
  modules.add<RedPacketModule>(Modules::RedPacketModule);
  modules.add<VipBoxModule>(Modules::VipBoxModule);
  modules.add<VipRebateModule>(Modules::VipRebateModule);
  modules.add<ChargeShareModule>(Modules::ChargeShareModule);
  modules.add<DayRechargeModule>(Modules::DayRechargeModule);
  modules.add<EmperorAwardModule>(Modules::EmperorAwardModule);
  modules.add<RechargeRebateModule>(Modules::RechargeRebateModule);
  modules.add<ActivityShopModule>(Modules::ActivityShopModule);
  modules.add<ProvincialExamModule>(Modules::ProvincialExamModule);
  modules.add<PalaceExamModule>(Modules::PalaceExamModule);
  modules.add<ChangeLuckModule>(Modules::ChangeLuckModule);
  modules.add<DayTurntableModule>(Modules::DayTurntableModule);
  modules.add<PullBarActivityModule>(Modules::PullBarActivityModule);
  modules.add<RichPowerfulVillageModule>(Modules::RichPowerfulVillageModule);
  modules.add<SmashEggModule>(Modules::SmashEggModule);
  modules.add<SpringSquibModule>(Modules::SpringSquibModule);
  modules.add<BroadSealModule>(Modules::BroadSealModule);
  modules.add<CollectBlessModule>(Modules::CollectBlessModule);
  modules.add<ConsortModule>(Modules::ConsortModule);
  modules.add<CookingWineModule>(Modules::CookingWineModule);
  modules.add<TigerMachineModule>(Modules::TigerMachineModule);
}
