// One formation: what its next level gives and costs; or, at its highest level, what it does.
#pragma once
#include "component/screen/basic_panel.h"
#include "component/widget/cost_icons.h"

class HeroFormationLvUpPanel final : public BasicPanel {
 public:
  static constexpr auto NAME = "HeroFormationLvUpPanel";
  explicit HeroFormationLvUpPanel(const PanelPlace& place);
  void onShow(int id);
  void onUpdateView() { refresh(true); }
  void onItemUpdate() { refresh(false); }

 private:
  void refresh(bool tellsTheTop);
  void onLevelUp();
  void send();
  int id_ = 0;
  std::map<int, int> missing_;
  CostIcons costs{getPanelRoot(), 4};
};

class HeroFormationCheckPanel final : public BasicPanel {
 public:
  static constexpr auto NAME = "HeroFormationCheckPanel";
  explicit HeroFormationCheckPanel(const PanelPlace& place);
  void onShow(int id);

 private:
  void onSure() { hide(); }
};
