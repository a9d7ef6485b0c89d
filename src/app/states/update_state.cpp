#include "app/states/update_state.h"

#include "game/modules/start.h"
#include "game/sdk_manager.h"
#include "modules/start/loader/loader_module.h"

void UpdateState::registerModules(ModuleRegistry& modules) { modules.add<LoaderModule>(Modules::LoaderModule); }

void UpdateState::initialize() {
  openAtOnce(Modules::LoaderModule);
  SDKManager::loadGameComplete();  // the phone takes away its start picture
}
