#include "modules/city/main_scene/main_scene_panel.h"

#include "component/screen/effects.h"
#include "game/modules/legion.h"
#include "game/proxy/army/soldier_proxy.h"
#include "game/say.h"
#include "modules/city/main_scene/building_panels.h"
#include "modules/city/main_scene/home_city_config.h"
#include "modules/city/main_scene/main_scene_module.h"

namespace {
// From this slot on the player builds what he likes. Those before it take only the mint and farms.
constexpr int kFirstOpenSlot = 8;
}  // namespace

MainScenePanel::MainScenePanel(const PanelPlace& place)
    : BasicPanel(place),
      map_(getPanelRoot().add<SceneMap>("bg/scene/1_", 5, 2)),  // 5 columns and 2 rows of pictures
      soldiers_(map_, find("soldierPanel")),
      ambience_(map_.content(), find("ambience")) {
  if (CityAmbience::hasFullEffects()) {
    weather_.emplace(map_);
    Sprite& temple = map_.content().add<Sprite>("bg/scene/MainBuildingLeft");
    temple.setPosition(HomeCityConfig::leftBuilding);
    temple.setZ(50);
  }

  map_.setName("map");
  map_.onHeld = handler(this, &MainScenePanel::onHeld);
  map_.onZoom = handler(this, &MainScenePanel::onZoom);

  listen(AppEvent::PROXY_BUILDING_UPDATE, &MainScenePanel::updateBuildingInfo);
  listen(AppEvent::BUILDING_LEVEL_UP, &MainScenePanel::onShowBuildingUpEffect);
  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &MainScenePanel::onRoleChanged);
  listen(AppEvent::PROXY_SOLIDER_MOFIDY, &MainScenePanel::onUpdateSoldiers);

  enterSceneAction();  // after the login it is called again, when the player gets to see the city
}

// Draws all buildings, since any may have changed while the city was hidden. Also called when the player or the
// residence has gained a level, which unlocks other buildings.
void MainScenePanel::onShowHandler() {
  auto& city = proxy<BuildingProxy>();
  for (Row row : BuildingConfig::inCity())
    if (Building info = city.getBuildingInfo({row.num("type"), row.num("ID")})) updateBuildingInfo(*info);
  for (const Building& info : city.getAllOutdoorBuilding()) updateBuildingInfo(*info);
  soldiers_.update();
  setAnimated(module().isInSight());
}

void MainScenePanel::setAnimated(bool isAnimated) {
  if (isAnimated) {
    Effects::resumeIn(getPanelRoot());
    ambience_.play();
    if (weather_) weather_->update();
  } else {
    Effects::pauseIn(getPanelRoot());
    ambience_.pause();
    if (weather_) weather_->noteHidden();
  }
}

BuildingWidget* MainScenePanel::getOrMakeWidget(const BuildingInfo& info) {
  bool isField = BuildingConfig::isField(info.buildingType);
  std::string name = isField ? "buildingPos" + std::to_string(info.index)
                             : fmt::format("buildingPanel{}_{}", info.buildingType, info.index);
  if (auto found = buildings_.find(name); found != buildings_.end()) return found->second.get();
  Node* place = places_.child(name);
  if (!place) return nullptr;  // the server knows of a place that the city lacks

  buildings_[name] = std::make_unique<BuildingWidget>(map_.content(), *place, info.pos());
  BuildingWidget* widget = buildings_[name].get();
  widget->setOverlayScale(map_.getMapNewScale());
  exposeToGuide(name, widget->getImage());

  // `openfn` is 1 for what can't be opened.
  bool isScenery = !isField && BuildingConfig::place(info.pos()).num("openfn") == 1;
  if (isScenery) return widget;
  for (Node* part : {&widget->getImage(), &widget->getNamePlate()})
    map_.addSceneTouchEvent(*part, handler(this, &MainScenePanel::onBuildingTapped, widget));
  map_.addSceneTouchEvent(widget->getProductRing().find("under"),
                          handler(this, &MainScenePanel::onProductTapped, widget));
  return widget;
}

void MainScenePanel::updateBuildingInfo(const BuildingInfo& info) {
  if (BuildingWidget* widget = getOrMakeWidget(info)) widget->show(info);
}

void MainScenePanel::onShowBuildingUpEffect(const BuildingInfo& info) {
  if (BuildingWidget* widget = getOrMakeWidget(info)) widget->playLevelUp();
  if (info.buildingType == BuildingTypeConfig::COMMAND) onShowHandler();
}

void MainScenePanel::onRoleChanged(const RoleInfoChange& change) {
  if (change.mayConcern(PlayerPowerDefine::POWER_level)) onShowHandler();
}

void MainScenePanel::update() {
  std::vector<CityAmbience::Field> fields;
  for (auto& [name, building] : buildings_) {
    building->update();
    BuildingPos pos = building->getPos();
    if (BuildingConfig::isField(pos.buildingType) && pos.buildingType != BuildingTypeConfig::EMPTY)
      fields.push_back({pos.index, pos.buildingType, places_.find(name)->position()});
  }
  ambience_.updateHarvest(fields);
  if (weather_ && module().isInSight()) weather_->update();
}

// ---- the map

void MainScenePanel::enterSceneAction() {
  Node& residence = places_.find("buildingPanel1_1");
  map_.runEnterAction(residence.position(), HomeCityConfig::fromScale, HomeCityConfig::toScale, HomeCityConfig::delay);
}

void MainScenePanel::onHeld(bool isHeld) {
  for (auto& [name, building] : buildings_) building->setCityTouched(isHeld);
  MsgCenter::sendNotification(AppEvent::HIDE_MAIN_BTN, isHeld);
}

void MainScenePanel::onZoom() {
  for (auto& [name, building] : buildings_) building->setOverlayScale(map_.getMapNewScale());
}

// ---- the guide

void MainScenePanel::moveToBuildingPanel(Node& building, const Handler<void()>& then) {
  map_.moveToChild(building, then);
}

int MainScenePanel::getOneOfAllLand(int slot) const {
  auto takesAnything = [](int index) { return index >= kFirstOpenSlot; };
  for (const Building& empty : proxy<BuildingProxy>().getBlankInfo())
    if (takesAnything(empty->index) == takesAnything(slot)) return empty->index;
  return slot;
}

int MainScenePanel::getOneOfAllLand2() const {
  auto empty = proxy<BuildingProxy>().getBlankInfo();
  return empty.empty() ? kFirstOpenSlot : empty[0]->index;
}

// ---- taps

bool MainScenePanel::isOpenOrSay(BuildingPos pos) const {
  return BuildingConfig::isField(pos.buildingType) || proxy<BuildingProxy>().isBuildingOpenOrSay(pos);
}

// The residence, the warehouses and the fields are worked on the city's own panels, all others on screens of their own.
void MainScenePanel::onBuildingTapped(BuildingWidget* building) {
  using Types = BuildingTypeConfig;
  BuildingPos pos = building->getPos();
  if (!isOpenOrSay(pos)) return;

  auto& city = module<MainSceneModule>();
  if (pos.buildingType == Types::EMPTY) return city.show<BuildingCreatePanel>(pos.index);
  if (BuildingConfig::isField(pos.buildingType) || pos.buildingType == Types::COMMAND ||
      pos.buildingType == Types::WAREHOUSE)
    return city.show<BuildingUpPanel>(pos);

  std::string name(BuildingConfig::place(pos).text("moduleName"));
  if (pos.buildingType == Types::LEGIONHALL) {
    if (proxy<RoleProxy>().hasLegion()) {
      say(3024);  // 欢迎回到同盟
    } else {
      name = Modules::LegionApplyModule.name;
    }
  }
  GameUi::current().openModule({.moduleName = name, .extraMsg = {.data = pos}});
}

void MainScenePanel::onProductTapped(BuildingWidget* building) {
  BuildingPos pos = building->getPos();
  if (!isOpenOrSay(pos)) return;

  Row place = BuildingConfig::place(pos);
  GameUi::current().openModule({.moduleName = std::string(place.text("moduleName")),
                                .extraMsg = {std::string(place.text("productPanel")), pos}});
}
