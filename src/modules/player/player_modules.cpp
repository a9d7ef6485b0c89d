#include "game/modules.h"
#include "modules/player/bag/bag_module.h"
#include "modules/subjects.h"

void addPlayerModules(ModuleRegistry& modules) {
  // A line for each.
  modules.add<BagModule>(Modules::BagModule);
}
