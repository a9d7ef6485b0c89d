#include "modules/city/production_module.h"

#include "game/proxy/player/item_proxy.h"

ProductionModule::ProductionModule(int usualType) : usualType_(usualType) {
  showActionType = ModuleShowType::LEFT;
  listen(AppEvent::PROXY_ITEM_DEAL, handler(tellUsedOrBought));
}

void ProductionModule::onOpenModule(const ExtraMsg& extraMsg) { chooseBuilding(extraMsg); }

void ProductionModule::chooseBuilding(const ExtraMsg& extraMsg) {
  if (const auto* pos = std::any_cast<BuildingPos>(&extraMsg.data)) {
    pos_ = *pos;
  } else if (!building()) {
    pos_ = {usualType_, proxy<BuildingProxy>().getBuildingMaxLvByType(usualType_).index};
  }
}

void ProductionModule::onOpenedAgain(const ExtraMsg& extraMsg) {
  chooseBuilding(extraMsg);
  refresh();  // draws what is open anew, now for this building
  showAskedPanel(extraMsg);
}

ProductionPanel::ProductionPanel(const PanelPlace& place) : BasicPanel(place) {
  listen(AppEvent::PROXY_BUILDING_UPDATE, &ProductionPanel::onBuildingChanged);
}

void ProductionPanel::onBuildingChanged(const BuildingInfo& changed) {
  if (changed.pos() == pos()) refresh();
}
