// What the screens of the buildings that produce have in common: those of the barracks, the drill ground, the workshop
// and the academy. They are opened for the current building, or else for the highest of their first kind.
#pragma once
#include "component/screen/basic_module.h"
#include "component/widget/city/ui_building.h"
#include "game/proxy/player/item_proxy.h"

class ProductionModule : public BasicModule {
 public:
  BuildingPos pos() const { return pos_; }
  Building building() const { return proxy<BuildingProxy>().getBuildingInfo(pos_.buildingType, pos_.index); }

 protected:
  explicit ProductionModule(std::vector<int> buildingTypes);

 private:
  void showModule(const ExtraMsg& extraMsg, bool isPerLoad) override;
  void setVisible(bool visible) override;
  void onAskedAgain(const ExtraMsg& extraMsg) override;
  void chooseBuilding();
  void onItemDeal(const ItemDeal& deal);

  std::vector<int> buildingTypes_;
  BuildingPos pos_;
};

// Their first tab: the building itself, with its upgrade.
class BuildingPage : public BasicPanel {
 public:
  void update() override { building.update(); }

 protected:
  explicit BuildingPage(const PanelPlace& place) : BasicPanel(place, "BuildingPage") {}

 private:
  void onShowHandler() override { building.updateInfo(); }
  UIBuilding building{find("building"), *this};
};
