// The encyclopedia: every hero that there is, a tab for each quality.
#pragma once
#include "component/screen/basic_module.h"
#include "component/widget/ui_tab_control.h"

class HeroPokedexPanel final : public BasicPanel {
 public:
  static constexpr auto NAME = "HeroPokedexPanel";
  explicit HeroPokedexPanel(const PanelPlace& place);

 private:
  UITabControl tabs_{*this};
};

class HeroPokedexModule : public BasicModule {
 public:
  HeroPokedexModule();

 private:
  void onOpenModule(const ExtraMsg& extraMsg) override;
};
