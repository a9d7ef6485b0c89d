// What the screens of the buildings that produce have in common: those of the barracks, the drill ground, the workshop
// and the academy. Whoever opens one has made its building the current one.
#pragma once
#include "component/screen/basic_module.h"
#include "component/widget/city/ui_building.h"
#include "game/proxy/player/item_proxy.h"

class ProductionModule : public BasicModule {
 protected:
  ProductionModule();

 private:
  void onItemDeal(const ItemDeal& deal);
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
