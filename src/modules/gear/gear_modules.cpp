#include "game/modules.h"
#include "modules/gear/parts/parts_module.h"
#include "modules/gear/parts_strengthen/parts_strengthen_module.h"
#include "modules/gear/parts_warehouse/parts_warehouse_module.h"
#include "modules/subjects.h"

void addGearModules(ModuleRegistry& modules) {
  // A line for each.
  modules.add<PartsModule>(Modules::PartsModule);
  modules.add<PartsStrengthenModule>(Modules::PartsStrengthenModule);
  modules.add<PartsWarehouseModule>(Modules::PartsWarehouseModule);
}
