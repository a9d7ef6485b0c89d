#include "modules/main_scene/main_scene_panel.h"

#include "component/home_city_config.h"
#include "game/modules.h"
#include "game/proxy/role_proxy.h"
#include "game/text_words.h"
#include "modules/main_scene/building_panels.h"
#include "modules/main_scene/main_scene_module.h"

MainScenePanel::MainScenePanel(const PanelPlace& place)
    : BasicPanel(place), map(getPanelRoot().add<SceneMap>("bg/scene/1_", 5, 2)) {
  map.onHeld = handler(this, &MainScenePanel::onHeld);
  map.onZoom = handler(this, &MainScenePanel::onZoom);
}

// The buildings are there once the model is; those that changed while the city was hidden are drawn as they are now.
void MainScenePanel::onShowHandler() {
  map.isOpen = true;
  auto& city = proxy<BuildingProxy>();
  for (Row row : BuildingConfig::inCity())
    if (Building info = city.getBuildingInfo(int(row.num("type")), int(row.num("ID")))) updateBuildingInfo(*info);
  for (const Building& info : city.getAllOutdoorBuilding()) updateBuildingInfo(*info);
}
void MainScenePanel::onHideHandler() { map.isOpen = false; }

BuildingWidget* MainScenePanel::building(const BuildingInfo& info) {
  bool isField = BuildingConfig::isField(info.buildingType);
  auto& slot = (isField ? fields : inner)[info.index];
  if (slot) return slot.get();
  std::string name = isField ? "buildingPos" + std::to_string(info.index)
                             : fmt::format("buildingPanel{}_{}", info.buildingType, info.index);
  Node* at = places.child(name);
  if (!at) return nullptr;  // the server knows of a place that the city lacks
  slot = std::make_unique<BuildingWidget>(map.getContent(), *at, BuildingPos{info.buildingType, info.index});
  slot->setOverlayScale(map.getMapNewScale());
  publish(name, slot->getImage());
  if (!isField && BuildingConfig::place(info.buildingType, info.index).num("openfn") == 1) return slot.get();
  map.addSceneTouchEvent(slot->getImage(), handler(this, &MainScenePanel::onBuilding, slot.get()));
  map.addSceneTouchEvent(slot->getProduct().find("under"), handler(this, &MainScenePanel::onProduct, slot.get()));
  return slot.get();
}

void MainScenePanel::updateBuildingInfo(const BuildingInfo& info) {
  if (BuildingWidget* shown = building(info)) shown->show(info);
}
void MainScenePanel::onShowBuildingUpEffect(const BuildingInfo& info) {
  if (BuildingWidget* shown = building(info)) shown->flash();
}

void MainScenePanel::update() {
  for (auto* all : {&inner, &fields})
    for (auto& [index, building] : *all)
      if (building) building->update();
}

// the map ------------------------------------------------------------------------------------------------------

void MainScenePanel::enterSceneAction() {
  BuildingWidget& palace = *inner.at(1);
  map.runEnterAction(palace.getRoot().position());
}
void MainScenePanel::moveToBuildingPanel(Node& building, const Handler<void()>& then) { map.moveToChild(building, then); }

void MainScenePanel::onHeld(bool held) {
  for (auto* all : {&inner, &fields})
    for (auto& [index, building] : *all)
      if (building) building->setNameVisible(held);
  MsgCenter::sendNotification(AppEvent::HIDE_MAIN_BTN, held);
}
void MainScenePanel::onZoom() {
  for (auto* all : {&inner, &fields})
    for (auto& [index, building] : *all)
      if (building) building->setOverlayScale(map.getMapNewScale());
}

// taps ---------------------------------------------------------------------------------------------------------

// Says what opens it.
bool MainScenePanel::isClosed(BuildingPos pos) const {
  return !BuildingConfig::isField(pos.buildingType) &&
         !proxy<BuildingProxy>().isBuildingOpen(pos.buildingType, pos.index);
}

// The residence, the warehouses and the fields are worked on the city's own panels, all others on screens of their own.
void MainScenePanel::onBuilding(BuildingWidget* tapped) {
  using Types = BuildingTypeConfig;
  BuildingPos pos = tapped->getPos();
  if (isClosed(pos)) return;
  auto& city = module<MainSceneModule>();
  proxy<BuildingProxy>().setBuildingPos(pos);
  if (pos.buildingType == Types::EMPTY) return city.show<BuildingCreatePanel>(pos.index);
  if (BuildingConfig::isField(pos.buildingType) || pos.buildingType == Types::COMMAND ||
      pos.buildingType == Types::WAREHOUSE)
    return city.show<BuildingUpPanel>();
  std::string name(BuildingConfig::place(pos.buildingType, pos.index).text("moduleName"));
  if (pos.buildingType == Types::LEGIONHALL) {
    if (!proxy<RoleProxy>().hasLegion()) name = Modules::LegionApplyModule.name;
    else GameUi::current().showSysMessage(TextWords::get(3024));
  }
  GameUi::current().openModule({.moduleName = name});
}

void MainScenePanel::onProduct(BuildingWidget* tapped) {
  BuildingPos pos = tapped->getPos();
  if (isClosed(pos)) return;
  proxy<BuildingProxy>().setBuildingPos(pos);
  Row place = BuildingConfig::place(pos.buildingType, pos.index);
  GameUi::current().openModule({.moduleName = std::string(place.text("moduleName")),
                                .extraMsg = {.panelName = std::string(place.text("productPanel"))}});
}
