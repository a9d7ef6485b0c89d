// The academy: the building itself, and the sciences that it researches.
#pragma once
#include "component/widget/ui_tab_control.h"
#include "modules/city/production_module.h"

class ScienceMuseumModule : public ProductionModule {
 public:
  ScienceMuseumModule();
};

class ScienceMuseumPanel : public ProductionPanel {
 public:
  static constexpr auto NAME = "ScienceMuseumPanel";
  explicit ScienceMuseumPanel(const PanelPlace& place);

 private:
  void onTabSelected();
  void refresh() override;

  UITabControl tabs_{*this};
};

class ScienceBuildPanel final : public BuildingPage {
 public:
  static constexpr auto NAME = "ScienceBuildPanel";
  explicit ScienceBuildPanel(const PanelPlace& place) : BuildingPage(place) {}
};
