#include "game/modules/start.h"
#include "modules/start/create_role/create_role_module.h"
#include "modules/start/loader/loader_module.h"
#include "modules/subjects.h"

void addStartModules(ModuleRegistry& modules) {
  // One line for each screen but the login's, which LoginState adds.
  modules.add<CreateRoleModule>(Modules::CreateRoleModule);
  modules.add<LoaderModule>(Modules::LoaderModule);
}
