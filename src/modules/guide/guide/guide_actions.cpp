#include "modules/guide/guide/guide_actions.h"

#include <span>

#include "component/screen/basic_module.h"
#include "framework/string_utils.h"
#include "game/module_jump_manager.h"
#include "game/modules/city.h"
#include "game/modules/start.h"
#include "game/modules/world.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/player/task_proxy.h"
#include "game/proxy/war/dungeon_proxy.h"
#include "game/screen_ways.h"
#include "game/way_home.h"
#include "modules/city/toolbar/toolbar_panel.h"

namespace {

void openWorld() {
  GameUi::current().openAtOnce(Modules::MapModule);
  proxy<DungeonProxy>().askDungeon(DungeonProxy::FIRST_CHAPTER);  // later steps ask which of its fights are won
}

void showBandits() {
  const TaskInfo* task = proxy<TaskProxy>().getMainTaskListByType(TaskInfo::MAIN_LINE);
  ScreenWays::toBandits(task ? task->banditLevel() : 0);
}

// A player who has a name already would never get out of that screen, so it stays closed.
void openCreateRole() {
  if (proxy<RoleProxy>().getRoleName().empty()) GameUi::current().openModule(Modules::CreateRoleModule);
}

void closeBuildingPanel() {
  BasicModule* city = BasicModule::getModule(Modules::MainSceneModule.name);
  BasicPanel* building = city ? city->getPanel("BuildingUpPanel") : nullptr;
  if (building && building->isVisible()) building->hide();
}

void unfoldOffers() {
  if (BasicModule* bar = BasicModule::getModule(Modules::ToolbarModule.name))
    bar->callIfShown(&ToolbarPanel::showOffers);
}

void showGifts(int activity) {
  if (proxy<RoleProxy>().isOpen(FunctionId::ACTIVITIES)) ScreenWays::toGifts(activity);
}

constexpr std::pair<std::string_view, void (*)()> kActions[] = {
    {"world", openWorld},
    {"home", goHome},
    {"bandits", showBandits},
    {"createRole", openCreateRole},
    {"closeBuilding", closeBuildingPanel},
    {"unfold", unfoldOffers},
};

// With `unlink`, a screen that one of these has replaced stays closed, too.
void closeModules(std::span<const std::string> names) {
  GameUi& ui = GameUi::current();
  for (const std::string& name : names)
    if (ui.isModuleShow(name)) ui.closeModule({.moduleName = name, .unlink = true});
}

}  // namespace

void runGuideActions(std::string_view actions) {
  for (const std::string& action : StringUtils::splitString(std::string(actions), ";")) {
    auto words = StringUtils::splitString(action, " ");
    if (!words.empty() && words[0] == "close") closeModules(std::span(words).subspan(1));
    if (words.size() == 2 && words[0] == "gifts") showGifts(std::atoi(words[1].c_str()));
    if (words.size() == 3 && words[0] == "jump") ModuleJumpManager::jump(words[1], words[2]);
    for (const auto& [name, run] : kActions)
      if (action == name) run();
  }
}
