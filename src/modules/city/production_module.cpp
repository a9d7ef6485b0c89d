#include "modules/city/production_module.h"

#include "game/game_ui.h"

ProductionModule::ProductionModule(std::vector<int> buildingTypes) : buildingTypes_(std::move(buildingTypes)) {
  showActionType = ModuleShowType::LEFT;
  listen(AppEvent::PROXY_ITEM_DEAL, &ProductionModule::onItemDeal);
}

// The screen that covered it may have made one of another kind the current building.
void ProductionModule::chooseBuilding() {
  auto& city = proxy<BuildingProxy>();
  Building current = city.getCurBuildingInfo();
  if (current && std::ranges::count(buildingTypes_, current->buildingType) > 0)
    pos_ = {current->buildingType, current->index};
  else if (!building())
    pos_ = {buildingTypes_[0], city.getBuildingMaxLvByType(buildingTypes_[0]).index};
  city.setBuildingPos(pos_);
}
void ProductionModule::showModule(const ExtraMsg& extraMsg, bool isPerLoad) {
  chooseBuilding();
  BasicModule::showModule(extraMsg, isPerLoad);
}
void ProductionModule::setVisible(bool visible) {
  if (visible) chooseBuilding();
  BasicModule::setVisible(visible);
}
void ProductionModule::onAskedAgain(const ExtraMsg& extraMsg) {
  chooseBuilding();
  refresh();
  BasicModule::onAskedAgain(extraMsg);
}

void ProductionModule::onItemDeal(const ItemDeal& deal) {
  if (isVisible()) GameUi::current().showSysMessage(deal.text());
}
