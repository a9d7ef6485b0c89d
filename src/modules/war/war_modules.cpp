#include "game/modules.h"
#include "modules/subjects.h"
#include "modules/war/battle/battle_module.h"

void addWarModules(ModuleRegistry& modules) { modules.add<BattleModule>(Modules::BattleModule); }
void addWarModules([[maybe_unused]] ModuleRegistry& modules) {
  // A line for each.
}
