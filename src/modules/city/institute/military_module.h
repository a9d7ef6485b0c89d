// The military institute: a page for each of the four arms, on which it climbs its levels and ranks.
#pragma once
#include "component/screen/basic_module.h"
#include "component/widget/ui_tab_control.h"

class MilitaryModule : public BasicModule {
 public:
  MilitaryModule();
};

class MilitaryPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "MilitaryPanel";
  explicit MilitaryPanel(const PanelPlace& place);

 private:
  UITabControl tabs{*this};
};

// How much the ranks of each arm add to the command of all teams.
class MilitaryLastCtrlPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "MilitaryLastCtrlPanel";
  explicit MilitaryLastCtrlPanel(const PanelPlace& place);

 private:
  void onShowHandler() override;
};
