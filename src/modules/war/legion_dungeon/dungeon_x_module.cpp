#include "modules/war/legion_dungeon/dungeon_x_module.h"

#include "game/modules/war.h"
#include "game/proxy/legion/legion_proxy.h"
#include "game/proxy/war/dungeon_x_proxy.h"
#include "modules/war/legion_dungeon/dungeon_x_panels.h"

DungeonXModule::DungeonXModule() {
  showActionType = ModuleShowType::Animation;
  addPanels<DungeonXMapPanel, DungeonXCityInfoPanel, DungeonXCityPanel>();
  listen(AppEvent::PROXY_DUNGEONX_BOX_UPDATE, &DungeonXModule::onBoxOpened);
}

void DungeonXModule::readGround(const ExtraMsg&) { StageMap::loadGround(DungeonXMapPanel::GROUND); }

void DungeonXModule::onOpenModule(const ExtraMsg& extraMsg) {
  const LegionChapterOpen* asked = extraMsg.get(Modules::DungeonXModule);
  chapter_ = asked ? asked->chapter : proxy<DungeonXProxy>().getNewestChapter();
  getPanel<DungeonXMapPanel>().beginAnew();
  proxy<LegionProxy>().askMineInfo();  // contribution to the legion pays for boxes
}

// Asked for another chapter, the module begins anew; for the same one, it stays as the player left it.
void DungeonXModule::onOpenedAgain(const ExtraMsg& extraMsg) {
  const LegionChapterOpen* asked = extraMsg.get(Modules::DungeonXModule);
  const bool isOther = asked && asked->chapter != chapter_;
  if (isOther) {
    BasicModule::onOpenedAgain(extraMsg);
  } else {
    showAskedPanel(extraMsg);
  }
}

void DungeonXModule::onBoxOpened() { proxy<LegionProxy>().askMineInfo(); }

void DungeonXModule::openSortie(const LegionDungeonEventInfo& stronghold) {
  showInstead<DungeonXCityPanel>(getPanel<DungeonXMapPanel>(), stronghold);
}
