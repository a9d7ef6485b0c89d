#include "modules/war/legion_dungeon/dungeon_x_module.h"

#include "game/proxy/legion/legion_proxy.h"
#include "game/proxy/war/dungeon_x_proxy.h"
#include "modules/war/legion_dungeon/dungeon_x_panels.h"

DungeonXModule::DungeonXModule() {
  showActionType = ModuleShowType::Animation;
  panels<DungeonXMapPanel, DungeonXCityInfoPanel, DungeonXCityPanel>();
  listen(AppEvent::PROXY_DUNGEONX_BOX_UPDATE, &DungeonXModule::onBox);
}

// The legion's contribution pays for boxes.
void DungeonXModule::onOpenModule(const ExtraMsg&) { proxy<LegionProxy>().ask(); }
void DungeonXModule::onBox() { proxy<LegionProxy>().ask(); }

void DungeonXModule::onHideModule() { getPanel<DungeonXCityPanel>().hideAtOnce(); }

void DungeonXModule::openSortie(const LegionDungeonEventInfo& stronghold) {
  showInstead<DungeonXCityPanel>(getPanel<DungeonXMapPanel>(), stronghold);
}
