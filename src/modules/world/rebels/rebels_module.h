// The raid of the rebels: where their armies stand, who has killed how many, and what that wins.
#pragma once
#include "component/screen/basic_module.h"
#include "component/widget/ui_tab_control.h"

class RebelsModule : public BasicModule {
 public:
  RebelsModule();
  bool mayOpenOrSay(const ExtraMsg&) override;
};

class RebelsPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "RebelsPanel";
  explicit RebelsPanel(const PanelPlace& place);

 private:
  void onShowHandler() override { updateRewardRedCount(); }
  void updateRewardRedCount();
  UITabControl tabs_{*this};
};
