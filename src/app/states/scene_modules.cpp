// Every screen of the game. A new one gets two lines here.
#include "app/states/scene_state.h"
#include "game/modules.h"
#include "modules/bag/bag_module.h"
#include "modules/create_role/create_role_module.h"
#include "modules/drama/drama_module.h"
#include "modules/loader/loader_module.h"
#include "modules/main_scene/main_scene_module.h"
#include "modules/role_info/role_info_module.h"
#include "modules/toolbar/toolbar_module.h"

void SceneState::registerModules(ModuleRegistry& modules) {
  modules.add<BagModule>(Modules::BagModule);
  modules.add<CreateRoleModule>(Modules::CreateRoleModule);
  modules.add<DramaModule>(Modules::DramaModule);
  modules.add<LoaderModule>(Modules::LoaderModule);
  modules.add<MainSceneModule>(Modules::MainSceneModule);
  modules.add<RoleInfoModule>(Modules::RoleInfoModule);
  modules.add<ToolbarModule>(Modules::ToolbarModule);
}
