#include "game/module_jump_manager.h"

#include "game/game_ui.h"
#include "game/module_config.h"
#include "game/modules.h"
#include "platform/core/fault.h"
#include "platform/core/log.h"
#include "platform/core/per_run.h"

namespace {

struct State {
  JumpRules* rules = nullptr;
};
PerRun<State> state;

// The function that a player must have unlocked to open the module.
int functionOf(std::string_view moduleName) {
  if (moduleName == Modules::RankModule.name) return 48;
  if (moduleName == Modules::PartsModule.name) return 12;
  if (moduleName == Modules::ConsigliereModule.name) return 45;
  return 0;
}

void clearTheWayToTheMap() {
  const std::set<std::string_view> stay = {Modules::MainSceneModule.name, Modules::ToolbarModule.name,
                                           Modules::RoleInfoModule.name, Modules::MapModule.name};
  for (const std::string& name : GameUi::current().getShowModuleNameList()) {
    if (stay.contains(name)) continue;
    GameUi::current().closeModule({name});
    logger::info("关闭了模块名=={}", name);
  }
}

}  // namespace

void ModuleJumpManager::setRules(JumpRules* rules) { state->rules = rules; }

bool ModuleJumpManager::jump(const std::string& target, const std::string& panelName, bool isPerLoad) {
  if (!state->rules) {
    reportFault("a jump to " + target + " before the models are there");
    return false;
  }
  JumpRules& rules = *state->rules;
  GameUi& ui = GameUi::current();
  auto refuse = [&](int textWord) {
    rules.refuse(textWord);
    return false;
  };

  if (getModuleConfig(target).needsLegion && !rules.hasLegion()) return refuse(915);
  if (target == Modules::MapModule.name) clearTheWayToTheMap();

  auto to = rules.getBuildConfigByModuleName(target);
  if (!to) {
    if (target != "MainSceneModule2" || panelName != "BuildingUpPanel") return refuse(356);
    constexpr int lot = 1;  // where the player has yet to build it
    ui.openModule(Modules::MainSceneModule, {}, panelName);
    ui.openModulePanel(Modules::MainSceneModule.name, {"BuildingCreatePanel", lot});
    return false;
  }
  if (to->building) {
    if (!rules.isBuildingOpen(*to->building)) return false;
    rules.setBuildingPos(*to->building);
  }
  int function = functionOf(to->moduleName);
  if (function && !rules.isFunctionUnLock(function)) return false;

  bool needsSquad = panelName == "ArenaMainPanel" && !rules.hasArenaSquad();
  std::string panel = needsSquad ? "ArenaSqurePanel" : panelName;
  ui.openModule({.moduleName = to->moduleName, .extraMsg = {.panelName = panel}, .isPerLoad = isPerLoad});
  if (to->moduleName == Modules::MainSceneModule.name) ui.openModulePanel(to->moduleName, {panel});
  return true;
}
