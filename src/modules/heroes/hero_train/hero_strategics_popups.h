// One war art: what its next level gives and costs; or, at its highest level, what it does.
#pragma once
#include "component/screen/basic_panel.h"
#include "component/widget/cost_icons.h"
#include "component/widget/heroes/war_art_row.h"

class HeroStrategicsUpPanel final : public BasicPanel {
 public:
  static constexpr auto NAME = "HeroStrategicsUpPanel";
  explicit HeroStrategicsUpPanel(const PanelPlace& place);
  void onShow(const WarArt& art);
  void updateView();

 private:
  void onLevelUp();
  void send();
  WarArt art_;
  std::map<int, int> missing_;
  CostIcons costs{getPanelRoot(), 4};
};

class HeroStrategicsCheckPanel final : public BasicPanel {
 public:
  static constexpr auto NAME = "HeroStrategicsCheckPanel";
  explicit HeroStrategicsCheckPanel(const PanelPlace& place);
  void onShow(const WarArt& art);

 private:
  void onSure() { hide(); }
};
