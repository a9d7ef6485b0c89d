#include "game/modules.h"
#include "modules/player/bag/bag_module.h"
#include "modules/player/especial_use/especial_use_module.h"
#include "modules/subjects.h"

void addPlayerModules(ModuleRegistry& modules) {
  // A line for each.
  modules.add<BagModule>(Modules::BagModule);
  modules.add<EspecialGoodsUseModule>(Modules::EspecialGoodsUseModule);
}
