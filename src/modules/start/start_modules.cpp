#include "game/modules/start.h"
#include "modules/start/create_role/create_role_module.h"
#include "modules/start/loader/loader_module.h"
#include "modules/subjects.h"

void addStartModules(ModuleRegistry& modules) {
  // A line for each.
  modules.add<CreateRoleModule>(Modules::CreateRoleModule);
  modules.add<LoaderModule>(Modules::LoaderModule);
}
