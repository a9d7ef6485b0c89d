#include "game/modules.h"
#include "modules/player/bag/bag_module.h"
#include "modules/player/especial_use/especial_use_module.h"
#include "modules/player/person_info/person_info_module.h"
#include "modules/player/task/task_module.h"
#include "modules/subjects.h"

void addPlayerModules(ModuleRegistry& modules) {
  // A line for each.
  modules.add<BagModule>(Modules::BagModule);
  modules.add<EspecialGoodsUseModule>(Modules::EspecialGoodsUseModule);
  modules.add<PersonInfoModule>(Modules::PersonInfoModule);
  modules.add<TaskModule>(Modules::TaskModule);
}
