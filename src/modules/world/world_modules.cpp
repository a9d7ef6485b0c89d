#include "game/modules/world.h"
#include "modules/subjects.h"
#include "modules/world/map/map_module.h"
#include "modules/world/map_military/map_military_module.h"
#include "modules/world/rebels/rebels_module.h"
#include "modules/world/seasons/seasons_module.h"
#include "modules/world/tell_the_world/tell_the_world_module.h"
#include "modules/world/world_help/world_help_module.h"

void addWorldModules(ModuleRegistry& modules) {
  // One line for each screen.
  modules.add<MapMilitaryModule>(Modules::MapMilitaryModule);
  modules.add<MapModule>(Modules::MapModule);
  modules.add<RebelsModule>(Modules::RebelsModule);
  modules.add<SeasonsModule>(Modules::SeasonsModule);
  modules.add<TellTheWorldModule>(Modules::TellTheWorldModule);
  modules.add<WorldHelpModule>(Modules::WorldHelpModule);
}
