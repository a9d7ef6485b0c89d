// The frame of the training: a tab each for levels, stars and war arts.
#pragma once
#include "component/widget/ui_tab_control.h"
#include "modules/heroes/hero_train/hero_train_module.h"

class HeroTrainPanel final : public BasicPanel {
 public:
  static constexpr auto NAME = "HeroTrainPanel";
  explicit HeroTrainPanel(const PanelPlace& place);
  void checkHeroLv();  // shows on the tabs what the hero's level allows now

 private:
  void onShowHandler() override { checkHeroLv(); }
  bool openMethod(std::string_view panel);  // whether this tab may be opened; if not, the player is told why
  UITabControl tabs_{*this};
};
