#include "app/open_screens.h"

#include <map>
#include <set>

#include "component/screen/basic_module.h"
#include "component/screen/game_base_state.h"
#include "game/effect_queue_manager.h"
#include "game/modules/city.h"
#include "game/modules/start.h"
#include "game/modules/war.h"
#include "modules/city/main_scene/main_scene_panel.h"
#include "platform/core/per_run.h"
#include "platform/scene/keyboard.h"
#include "platform/scene/screen.h"

namespace {

using Panels = std::set<std::string_view>;
struct Opened {
  std::any with;
  Panels first;  // the panels that it has shown by itself
};
PerRun<std::map<std::string, Opened>> opened;

Panels seenPanels(const BasicModule& module) {
  Panels seen;
  for (const BasicPanel* panel : module.builtPanels())
    if (panel->isVisible()) seen.insert(panel->getName());
  return seen;
}

void notePanels(GameBaseState& state) {
  for (const std::string& name : state.getShowModuleNameList()) {
    const BasicModule& module = *state.getModule(name);
    if (Opened& now = (*opened)[name]; now.first.empty() && !module.isModuleRunAction()) now.first = seenPanels(module);
  }
}

// What shows a module as it is now; nothing when that can't be done.
std::optional<ModuleOpenMsg> reopening(BasicModule& module) {
  for (const BasicPanel* panel : module.builtPanels())
    if (panel->isVisible() && panel->holdsWork()) return {};
  const Opened& from = (*opened)[module.name];
  ModuleOpenMsg msg{.moduleName = module.name, .extraMsg = {.data = from.with}, .isPerLoad = true};
  for (std::string_view panel : seenPanels(module)) {
    if (from.first.contains(panel)) continue;
    if (!module.getMainPanel()->selectTab(panel)) return {};
    msg.extraMsg.panelName = panel;
  }
  return msg;
}

bool isBusy(GameBaseState& state) {
  return state.isModuleShow(Modules::LoaderModule.name) || state.isStartGuide() || state.isAsking() ||
         Keyboard::isOpen() || state.getGameLayer().isBusy() || !EffectQueueManager::isComplete() ||
         state.isModuleShow(Modules::BattleModule.name);
}

}  // namespace

void OpenScreens::note(const ModuleOpenMsg& msg) {
  const bool isOpen = GameUi::current().isModuleShow(msg.moduleName);
  if (!isOpen || msg.extraMsg.data.has_value()) (*opened)[msg.moduleName] = {msg.extraMsg.data, {}};
}

void OpenScreens::followWindow() {
  GameBaseState& state = GameBaseState::current();
  notePanels(state);
  if (Screen::hasWindowsShape() || isBusy(state)) return;
  std::vector<ModuleOpenMsg> all;
  for (const std::string& name : state.getShowModuleNameList()) {
    auto again = reopening(*state.getModule(name));
    if (!again) return;
    all.push_back(*again);
  }
  ModuleRegistry& modules = state.getModules();
  for (const std::string& name : modules.getNames())
    if (modules.getModule(name)) modules.finalizeModule({name, true});
  Screen::takeShape();
  state.getGameLayer().takeShape();
  for (const ModuleOpenMsg& msg : all) state.openModule(msg);
  if (BasicModule* city = state.getModule(Modules::MainSceneModule.name)) city->call(&MainScenePanel::enterSceneAction);
}
