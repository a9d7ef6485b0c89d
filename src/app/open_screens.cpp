#include "app/open_screens.h"

#include "component/screen/game_base_state.h"
#include "game/effect_queue_manager.h"
#include "game/modules/city.h"
#include "game/modules/start.h"
#include "game/way_home.h"
#include "modules/city/main_scene/main_scene_panel.h"
#include "platform/scene/keyboard.h"
#include "platform/scene/screen.h"

static bool beginsAnew(std::string_view module) { return isHome(module) || module == Modules::LoginModule.name; }

void OpenScreens::followWindow() {
  GameBaseState& state = GameBaseState::current();
  ModuleRegistry& modules = state.getModules();
  const std::vector<std::string> open = state.getShowModuleNameList();
  if (Screen::hasWindowsShape() || open.empty() || !modules.showsOnly(beginsAnew) || state.isStartGuide() ||
      state.isAsking() || Keyboard::isOpen() || state.getGameLayer().isBusy() || !EffectQueueManager::isComplete())
    return;
  for (const std::string& name : modules.getNames())
    if (modules.getModule(name)) modules.finalizeModule({name, true});
  Screen::takeShape();
  state.getGameLayer().takeShape();
  for (const std::string& name : open) state.showModule({.moduleName = name, .isPerLoad = true});
  if (BasicModule* city = state.getModule(Modules::MainSceneModule.name)) city->call(&MainScenePanel::enterSceneAction);
}
