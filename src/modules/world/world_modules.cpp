#include "game/modules.h"
#include "modules/subjects.h"
#include "modules/world/map/map_module.h"

void addWorldModules(ModuleRegistry& modules) {
  // A line for each.
  modules.add<MapModule>(Modules::MapModule);
}
