#include "game/modules/war.h"
#include "modules/subjects.h"
#include "modules/war/arena/arena_module.h"
#include "modules/war/arena_mail/arena_mail_module.h"
#include "modules/war/arena_shop/arena_shop_module.h"
#include "modules/war/battle/battle_module.h"
#include "modules/war/campaign/dungeon_module.h"
#include "modules/war/emperor_city/emperor_city_module.h"
#include "modules/war/emperor_report/emperor_report_module.h"
#include "modules/war/expedition/limit_exp_module.h"
#include "modules/war/legion_dungeon/dungeon_x_module.h"
#include "modules/war/lord_city/lord_city_module.h"
#include "modules/war/lord_city_rank/lord_city_rank_module.h"
#include "modules/war/lord_city_record/lord_city_record_module.h"
#include "modules/war/popular_support/popular_support_module.h"
#include "modules/war/region/region_module.h"
#include "modules/war/town_rank/town_rank_module.h"
#include "modules/war/town_report/town_report_module.h"
#include "modules/war/town_trade/town_trade_module.h"
#include "modules/war/warlords/warlords_module.h"
#include "modules/war/warlords_field/warlords_field_module.h"
#include "modules/war/warlords_rank/warlords_rank_module.h"
#include "modules/war/world_boss/world_boss_module.h"

void addWarModules(ModuleRegistry& modules) {
  // One line for each screen.
  modules.add<ArenaMailModule>(Modules::ArenaMailModule);
  modules.add<ArenaModule>(Modules::ArenaModule);
  modules.add<ArenaShopModule>(Modules::ArenaShopModule);
  modules.add<BattleModule>(Modules::BattleModule);
  modules.add<DungeonModule>(Modules::DungeonModule);
  modules.add<DungeonXModule>(Modules::DungeonXModule);
  modules.add<EmperorCityModule>(Modules::EmperorCityModule);
  modules.add<EmperorReportModule>(Modules::EmperorReportModule);
  modules.add<LimitExpModule>(Modules::LimitExpModule);
  modules.add<LordCityModule>(Modules::LordCityModule);
  modules.add<LordCityRankModule>(Modules::LordCityRankModule);
  modules.add<LordCityRecordModule>(Modules::LordCityRecordModule);
  modules.add<RegionModule>(Modules::RegionModule);
  modules.add<PopularSupportModule>(Modules::PopularSupportModule);
  modules.add<TownRankModule>(Modules::TownRankModule);
  modules.add<TownReportModule>(Modules::TownReportModule);
  modules.add<TownTradeModule>(Modules::TownTradeModule);
  modules.add<WarlordsFieldModule>(Modules::WarlordsFieldModule);
  modules.add<WarlordsModule>(Modules::WarlordsModule);
  modules.add<WarlordsRankModule>(Modules::WarlordsRankModule);
  modules.add<WorldBossModule>(Modules::WorldBossModule);
}
