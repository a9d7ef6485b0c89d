#include "game/way_home.h"

#include <set>

#include "game/game_ui.h"
#include "game/modules/city.h"
#include "game/modules/guide.h"
#include "game/modules/world.h"
#include "platform/core/log.h"

// A screen that one of the closed ones had replaced stays away, too. The opening story ends by itself.
void clearTheWay() {
  const std::set<std::string_view> stay = {Modules::MainSceneModule.name, Modules::ToolbarModule.name,
                                           Modules::RoleInfoModule.name,  Modules::MapModule.name,
                                           Modules::GuideModule.name,     Modules::DramaModule.name};
  for (const std::string& name : GameUi::current().getShowModuleNameList()) {
    if (stay.contains(name)) continue;
    GameUi::current().closeModule({name, true});
    logger::info("关闭了模块名=={}", name);
  }
}

void goHome() {
  clearTheWay();
  GameUi::current().closeModule(Modules::MapModule);
  GameUi::current().openModule(Modules::MainSceneModule);
}
