// What the screens of the buildings that produce have in common: those of the barracks, the drill ground, the workshop
// and the academy. Whoever opens such a screen can name the building. Otherwise it shows the one that it showed last,
// and at first the building of its usual type that has the highest level.
#pragma once
#include "component/screen/basic_module.h"
#include "component/widget/city/ui_building.h"

class ProductionModule : public BasicModule {
 public:
  BuildingPos pos() const { return pos_; }
  Building building() const { return proxy<BuildingProxy>().getBuildingInfo(pos_); }

 protected:
  explicit ProductionModule(int usualType);
  void onOpenModule(const ExtraMsg& extraMsg) override;

 private:
  void onOpenedAgain(const ExtraMsg& extraMsg) override;
  void chooseBuilding(const ExtraMsg& extraMsg);

  int usualType_;
  BuildingPos pos_;
};

// A panel that shows the building, and is drawn anew when the building changes.
class ProductionPanel : public BasicPanel {
 protected:
  explicit ProductionPanel(const PanelPlace& place);
  BuildingPos pos() const { return module<ProductionModule>().pos(); }
  Building building() const { return module<ProductionModule>().building(); }
  void onShowHandler() override { refresh(); }
  virtual void refresh() = 0;

 private:
  void onBuildingChanged(const BuildingInfo& changed);
};

// The first tab of these screens: the building itself, with its upgrade.
class BuildingPage : public BasicPanel {
 public:
  void update() override { building_.update(); }

 protected:
  explicit BuildingPage(const PanelPlace& place) : BasicPanel(place, "BuildingPage") {}

 private:
  void onShowHandler() override { building_.show(module<ProductionModule>().pos()); }

  UIBuilding building_{find("building"), *this};
};
