#include "modules/city/main_scene/building_panels.h"

#include <fmt/format.h>

#include "component/screen/basic_module.h"
#include "component/screen/texture_manager.h"
#include "component/widget/city/ui_building_tip.h"
#include "component/widget/offer_button.h"
#include "framework/time_utils.h"
#include "game/proxy/player/item_proxy.h"
#include "game/proxy/player/task_proxy.h"
#include "game/state_text.h"
#include "game/text_words.h"
#include "modules/city/main_scene/main_scene_module.h"
#include "modules/city/main_scene/main_scene_panel.h"

namespace {

// The titles' pictures are named by texts: 18101 (guandi) is that of buildings of type 1, and so on.
constexpr int kTitleImages = 18100;

void setCityAndHudVisible(BasicModule& city, bool isVisible) {
  if (!city.isOpen()) return;  // it closes with the building
  BasicPanel& scene = *city.getMainPanel();
  if (isVisible) {
    scene.show();
  } else {
    scene.hide();
  }
  MainSceneModule::setHudAside(!isVisible);
}

// Whether the main task needs a building of this kind, and the city has none yet. A task that leads to this very panel
// is marked by renderTaskIcon instead.
bool isWantedByTask(int type) {
  Row task = proxy<TaskProxy>().getOpenMainTask();
  return task && task.text("reaches", "") != BuildingCreatePanel::NAME && task.num("buildingType") == type &&
         proxy<BuildingProxy>().getOneTypeBuildingInfo(type).empty();
}

}  // namespace

// ---- an empty field

BuildingCreatePanel::BuildingCreatePanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("jianzao");
  listen(AppEvent::PROXY_BUILDING_UPDATE, &BuildingCreatePanel::onBuildingChanged);
  listen(AppEvent::PROXY_TASK_INFO_UPDATE, &BuildingCreatePanel::refresh);
}

// Closes the panel once something is being built on its field.
void BuildingCreatePanel::onBuildingChanged(const BuildingInfo& building) {
  // Buildings within the walls are numbered apart from those on the fields.
  bool isHere = building.index == slot_ && BuildingConfig::isField(building.buildingType);
  if (isHere && building.buildingType != BuildingTypeConfig::EMPTY) return onClosePanelHandler();
  refresh();
}

void BuildingCreatePanel::setSubjectFrom(const std::any& field) {
  if (const auto* pos = std::any_cast<BuildingPos>(&field)) setSubject(pos->index);
}

void BuildingCreatePanel::onShowHandler() {
  setCityAndHudVisible(module(), false);
  refresh();
}

void BuildingCreatePanel::refresh() {
  const auto& types = BuildingConfig::typesFor(slot_);
  if (types.size() > 1) {  // the task's mark tells which of several to build
    renderTaskIcon();
  } else {
    removeTaskIcon();
  }
  fillRows(list_, types, &BuildingCreatePanel::drawBuildingType);

  struct CountedType {
    int type, name;
  };
  constexpr CountedType counted[] = {{4, 8604}, {5, 8605}, {3, 8603}};  // 伐木场, 采石场, 铁矿场
  for (size_t i = 0; i < counts_.size(); ++i) {
    counts_[i].name.setText(TextWords::get(counted[i].name));
    counts_[i].num.setText(std::to_string(proxy<BuildingProxy>().getOneTypeBuildingInfo(counted[i].type).size()));
  }
}

void BuildingCreatePanel::onHideHandler() { setCityAndHudVisible(module(), true); }

void BuildingCreatePanel::drawBuildingType(BuildingRow& row, const int& type, int index) {
  TextureManager::updateImageView(row.building, fmt::format("images/mainScene/building_{}.png", type));
  row.name.setText(BuildingConfig::name(type));
  row.info.setX(row.name.x() + row.name.width() + 30);
  row.time.setText(TimeUtils::getStandardFormatTimeString6(BuildingConfig::level(type, 0).num("time")));
  row.task.setVisible(isWantedByTask(type));

  offerOn(row.create, this, &BuildingCreatePanel::newBuildingOffer, type);
  onTap(row.root, &BuildingCreatePanel::onBuildingType, type);
  exposeToGuide("createBtn" + std::to_string(index + 1), row.create);
  exposeToGuide("itemPanel" + std::to_string(index + 1), row.root);
  exposeTaskPlace("itemPanel" + std::to_string(index + 1), row.root);
}

std::optional<Offer> BuildingCreatePanel::newBuildingOffer(int type) {
  return Offer{.key = {slot_, type},
               .costs = Requirement::priceOf(BuildingConfig::level(type, 0)),
               .onYes = handler(this, &BuildingCreatePanel::create, type)};
}

void BuildingCreatePanel::create(int type) {
  if (!proxy<BuildingProxy>().upgrade({type, slot_}, BuildingProxy::PayType::RESOURCE)) return;
  onClosePanelHandler();
  auto& scene = module().getPanel<MainScenePanel>();
  if (Node* field = scene.exposed("buildingPos" + std::to_string(slot_))) scene.moveToBuildingPanel(*field);
}

void BuildingCreatePanel::onBuildingType(int type) { UIBuildingTip::showBuilding({type, slot_}); }

// ---- a building

BuildingUpPanel::BuildingUpPanel(const PanelPlace& place) : BasicPanel(place) {
  listen(AppEvent::PROXY_ITEM_DEAL, handler(tellUsedOrBought));
  listen(AppEvent::PROXY_BUILDING_UPDATE, &BuildingUpPanel::showTitle);
  listen(AppEvent::BUILDING_GONE, &BuildingUpPanel::onBuildingGone);
}

void BuildingUpPanel::setSubjectFrom(const std::any& pos) {
  const auto* given = std::any_cast<BuildingPos>(&pos);
  setSubject(given ? *given : BuildingPos{BuildingTypeConfig::COMMAND, 1});
}

void BuildingUpPanel::onBuildingGone(BuildingPos gone) {
  if (gone == pos_) hide();
}

void BuildingUpPanel::showTitle() {
  if (Building shown = proxy<BuildingProxy>().getBuildingInfo(pos_))
    setTitleImg(stateText(kTitleImages, shown->buildingType), fmt::format("(Lv.{})", shown->level));
}

void BuildingUpPanel::onShowHandler() {
  if (!proxy<BuildingProxy>().getBuildingInfo(pos_)) return hide();  // gone by a new login
  setCityAndHudVisible(module(), false);
  showTitle();
  building_.show(pos_);
}

void BuildingUpPanel::onHideHandler() { setCityAndHudVisible(module(), true); }
