#include "game/modules.h"
#include "modules/events/broad_seal/broad_seal_module.h"
#include "modules/events/change_luck/change_luck_module.h"
#include "modules/events/collect_bless/collect_bless_module.h"
#include "modules/events/consort/consort_module.h"
#include "modules/events/cooking_wine/cooking_wine_module.h"
#include "modules/events/day_turntable/day_turntable_module.h"
#include "modules/events/exams/exam_modules.h"
#include "modules/events/parts_god/parts_god_module.h"
#include "modules/events/pull_bar/pull_bar_module.h"
#include "modules/events/rich_village/rich_village_module.h"
#include "modules/events/smash_egg/smash_egg_module.h"
#include "modules/events/spring_squib/spring_squib_module.h"
#include "modules/events/tiger_machine/tiger_machine_module.h"
#include "modules/subjects.h"

void addEventsModules(ModuleRegistry& modules) {
  // A line for each.
  modules.add<PartsGodModule>(Modules::PartsGodModule);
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
