#include "game/way_home.h"

#include <set>

#include "game/game_ui.h"
#include "game/modules/city.h"
#include "game/modules/guide.h"
#include "game/modules/world.h"
#include "platform/core/log.h"

bool isHome(std::string_view module) {
  static const std::set<std::string_view> home = {Modules::MainSceneModule.name, Modules::ToolbarModule.name,
                                                  Modules::RoleInfoModule.name,  Modules::MapModule.name,
                                                  Modules::GuideModule.name,     Modules::DramaModule.name};
  return home.contains(module);
}

// A screen that one of the closed ones had replaced stays away, too.
void clearTheWay() {
  for (const std::string& name : GameUi::current().getShowModuleNameList()) {
    if (isHome(name)) continue;
    GameUi::current().closeModule({.moduleName = name, .unlink = true});
    logger::info("关闭了模块名=={}", name);
  }
}

void goHome() {
  clearTheWay();
  GameUi::current().closeModule(Modules::MapModule);
  GameUi::current().openModule({.moduleName = Modules::MainSceneModule, .extraMsg = {"MainScenePanel"}});
}
