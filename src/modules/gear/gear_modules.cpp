#include "game/modules.h"
#include "modules/gear/equip/equip_module.h"
#include "modules/subjects.h"

void addGearModules(ModuleRegistry& modules) {
  // A line for each.
  modules.add<EquipModule>(Modules::EquipModule);
}
