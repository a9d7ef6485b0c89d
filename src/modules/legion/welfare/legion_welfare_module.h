// What the legion gives its members: each day's welfare, the spoils of its wars, and what its activity yields.
#pragma once
#include "component/screen/basic_module.h"
#include "component/widget/ui_tab_control.h"
#include "game/proxy/legion/legion_welfare_proxy.h"

class LegionWelfareModule : public BasicModule {
 public:
  LegionWelfareModule();
};

class LegionWelfarePanel : public BasicPanel {
 public:
  static constexpr auto NAME = "LegionWelfarePanel";
  explicit LegionWelfarePanel(const PanelPlace& place);
  void showBadges();

 private:
  void onShowHandler() override { showBadges(); }
  UITabControl tabs{*this};
};
