#include "modules/city/main_scene/main_scene_module.h"

#include "framework/app_event.h"
#include "framework/config_data_manager.h"
#include "game/audio_manager.h"
#include "game/game_ui.h"
#include "game/modules/city.h"
#include "game/modules/start.h"
#include "game/proxy/missed_gains.h"
#include "game/proxy/player/red_point_proxy.h"
#include "game/proxy/player/unlocked.h"
#include "game/say.h"
#include "game/sdk_manager.h"
#include "modules/city/main_scene/building_panels.h"
#include "modules/city/main_scene/main_scene_panel.h"

MainSceneModule::MainSceneModule() {
  isFullScreen = false;
  uiLayerName = ModuleLayer::UI_2_LAYER;
  blocksTouches_ = false;
  addPanels<MainScenePanel, BuildingCreatePanel, BuildingUpPanel>();
  listen(AppEvent::SCENE_ENTER_EVENT, &MainSceneModule::onEnterScene);
}

// Only goHome() asks for the city's own panel, and so closes a building that is open. All others leave it open.
void MainSceneModule::onOpenedAgain(const ExtraMsg& extraMsg) {
  if (extraMsg.panelName != MainScenePanel::NAME) return;
  for (BasicPanel* panel : builtPanels())
    if (panel != getMainPanel()) panel->hideAtOnce();
}

void MainSceneModule::onSightChange(bool isInSight) {
  SDKManager::setMultipleTouchEnabled(isInSight);  // two fingers zoom the city
  callIfShown(&MainScenePanel::setAnimated, isInSight);

  // The first panel is the city's own, which is hidden while a building is open. The bars make room for the building
  // only while it is seen: the world map needs them.
  std::vector<BasicPanel*> panels = builtPanels();
  bool isBuildingOpen = !panels.empty() && !panels.front()->isVisible();
  setHudAside(isInSight && isBuildingOpen);
}

void MainSceneModule::setHudAside(bool aside) {
  for (std::string_view name : {Modules::ToolbarModule.name, Modules::RoleInfoModule.name})
    if (BasicModule* bar = getModule(name)) bar->setHidden(Hidden::ASIDE, aside);
}

void MainSceneModule::onEnterScene() {
  callIfShown(&MainScenePanel::enterSceneAction);
  AudioManager::playEffect("yx_login");

  auto& role = proxy<RoleProxy>();
  std::string name = role.getRoleName();
  // getPreid() is the military rank that the player has just been granted, if any.
  Row newRank = ConfigDataManager::find(ConfigData::MilitaryRankConfig, role.getPreid());
  if (newRank && !name.empty())
    say(18108, newRank.text("name"), newRank.num("prestige"));  // 恭喜您晋升为{}，每日声望+{}

  proxy<RedPointProxy>().setToolbarRedPonintInfo();
  if (!name.empty()) {
    announceMissedFunctions();
    return showMissedGains();
  }

  GameUi::current().openAtOnce(Modules::CreateRoleModule);
  hideSelf();
}
