#include "modules/main_scene/main_scene_module.h"

#include "framework/app_event.h"
#include "game/modules.h"
#include "game/proxy/role_proxy.h"
#include "modules/main_scene/main_scene_panel.h"

MainSceneModule::MainSceneModule() {
  isFullScreen = false;
  moduleLevel = ModuleLevel::FREE_LEVEL;
  uiLayerName = ModuleLayer::UI_2_LAYER;
  takesTouches = false;
  reshowPanels = true;
  panels<MainScenePanel>();
  listen(AppEvent::SCENE_ENTER_EVENT, &MainSceneModule::onEnterScene);
  listen(AppEvent::PROXY_BUILDING_UPDATE, &MainScenePanel::updateBuildingInfo);
  listen(AppEvent::BUILDING_LEVEL_UP, &MainScenePanel::onShowBuildingUpEffect);
}

void MainSceneModule::onEnterScene() { call(&MainScenePanel::enterSceneAction); }

// The residence and the warehouses are worked in the city itself, all others on screens of their own.
void MainSceneModule::openBuilding(BuildingPos pos) {
  proxy<BuildingProxy>().setBuildingPos(pos);
  if (pos.buildingType == BuildingTypeConfig::COMMAND || pos.buildingType == BuildingTypeConfig::WAREHOUSE)
    return openField(pos);
  std::string name(BuildingConfig::place(pos.buildingType, pos.index).text("moduleName"));
  if (pos.buildingType == BuildingTypeConfig::LEGIONHALL && !proxy<RoleProxy>().hasLegion())
    name = Modules::LegionApplyModule.name;
  GameUi::current().openModule({name});
}

void MainSceneModule::openField(BuildingPos pos) { proxy<BuildingProxy>().setBuildingPos(pos); }
