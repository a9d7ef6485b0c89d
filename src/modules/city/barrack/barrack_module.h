// The barracks, the drill ground and the workshop: one screen for the three.
#pragma once
#include "component/widget/ui_tab_control.h"
#include "modules/city/production_module.h"

class BarrackModule : public ProductionModule {
 public:
  BarrackModule();

 private:
  void onOpenModule(const ExtraMsg& extraMsg) override;
};

class BarrackPanel : public ProductionPanel {
 public:
  static constexpr auto NAME = "BarrackPanel";
  explicit BarrackPanel(const PanelPlace& place);

 private:
  void refresh() override;

  UITabControl tabs_{*this};
};

class BarrackBuildPanel final : public BuildingPage {
 public:
  static constexpr auto NAME = "BarrackBuildPanel";
  explicit BarrackBuildPanel(const PanelPlace& place) : BuildingPage(place) {}
};
