// The mansion's frame, and the tab with all heroes.
#pragma once
#include "component/widget/heroes/ui_hero_panel.h"
#include "component/widget/ui_tab_control.h"

class HeroHallPanel final : public BasicPanel {
 public:
  static constexpr auto NAME = "HeroHallPanel";
  explicit HeroHallPanel(const PanelPlace& place);

 private:
  UITabControl tabs_{*this};
};

class HeroHallTrainPanel final : public BasicPanel {
 public:
  static constexpr auto NAME = "HeroHallTrainPanel";
  explicit HeroHallTrainPanel(const PanelPlace& place);

 private:
  void onExpCard(const HeroInfo& card);
  void onShowHandler() override { heroes_.updateView(); }
  static constexpr bool canResolve = true;  // the player can dismiss the heroes that he looks at
  UIHeroPanel heroes_{*this, find("heroes"), canResolve};
};
