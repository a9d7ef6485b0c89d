#include "app/open_screens.h"

#include "component/screen/game_base_state.h"
#include "game/effect_queue_manager.h"
#include "game/modules/city.h"
#include "game/modules/world.h"
#include "game/proxy/world/world_proxy.h"
#include "game/way_home.h"
#include "modules/city/main_scene/main_scene_panel.h"
#include "modules/world/map/map_panel.h"
#include "platform/scene/keyboard.h"
#include "platform/scene/screen.h"

void OpenScreens::followWindow() {
  GameBaseState& state = GameBaseState::current();
  ModuleRegistry& modules = state.getModules();
  if (Screen::hasWindowsShape() || !modules.showsOnly(isHome) || state.isStartGuide() || state.isAsking() ||
      Keyboard::isOpen() || state.getGameLayer().isBusy() || !EffectQueueManager::isComplete())
    return;
  const std::vector<std::string> open = state.getShowModuleNameList();
  if (state.isModuleShow(Modules::MapModule.name))
    proxy<WorldProxy>().setLastMoveTile(state.getModule(Modules::MapModule.name)->getPanel<MapPanel>().getCurTilePos());
  for (const std::string& name : modules.getNames())
    if (modules.getModule(name)) modules.finalizeModule({name, true});
  Screen::takeShape();
  state.getGameLayer().takeShape();
  for (const std::string& name : open) state.showModule({.moduleName = name, .isPerLoad = true});
  if (BasicModule* city = state.getModule(Modules::MainSceneModule.name)) city->call(&MainScenePanel::enterSceneAction);
}
