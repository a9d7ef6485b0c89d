// For a player without a legion: legions to join, and what it takes to found one. The holder of a lord city chooses his
// vice legion in the same list.
#pragma once
#include "component/screen/basic_module.h"
#include "component/widget/ui_tab_control.h"

class LegionApplyModule : public BasicModule {
 public:
  LegionApplyModule();

 private:
  void onOpenModule(const ExtraMsg& extraMsg) override;
  void onHideModule() override;
  void onJoined();
};

class LegionApplyPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "LegionApplyPanel";
  explicit LegionApplyPanel(const PanelPlace& place);
  // A player who looks for a vice legion sees only the list of all legions.
  void updateTabs();

 private:
  UITabControl tabs_{*this};
};
