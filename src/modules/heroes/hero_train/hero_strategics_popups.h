// One war art: what its next level gives and costs; or, at its highest level, what it does.
#pragma once
#include "component/widget/heroes/level_popups.h"
#include "component/widget/heroes/war_art_row.h"

class HeroStrategicsUpPanel final : public LevelUpPopup {
 public:
  static constexpr auto NAME = "HeroStrategicsUpPanel";
  explicit HeroStrategicsUpPanel(const PanelPlace& place);
  void setSubject(const WarArt& art);

 private:
  void updateView();
  int artId_ = 0;
};

class HeroStrategicsCheckPanel final : public TopLevelPopup {
 public:
  static constexpr auto NAME = "HeroStrategicsCheckPanel";
  explicit HeroStrategicsCheckPanel(const PanelPlace& place) : TopLevelPopup(place, "兵法查看") {}
  void setSubject(const WarArt& art);
};
