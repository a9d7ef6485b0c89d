#include "game/modules.h"
#include "modules/subjects.h"
#include "modules/war/battle/battle_module.h"
#include "modules/war/campaign/dungeon_module.h"
#include "modules/war/expedition/limit_exp_module.h"
#include "modules/war/region/region_module.h"

void addWarModules(ModuleRegistry& modules) {
  // A line for each.
  modules.add<BattleModule>(Modules::BattleModule);
  modules.add<DungeonModule>(Modules::DungeonModule);
  modules.add<LimitExpModule>(Modules::LimitExpModule);
  modules.add<RegionModule>(Modules::RegionModule);
}
