// The military institute: a page for each of the four arms, on which it climbs its levels and ranks.
#pragma once
#include "component/screen/screen_of.h"
#include "component/widget/ui_tab_control.h"
#include "modules/city/institute/military_project_panel.h"

class MilitaryPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "MilitaryPanel";
  explicit MilitaryPanel(const PanelPlace& place);

 private:
  UITabControl tabs_{*this};
};

// How much the ranks of each arm add to the command of all teams.
class MilitaryLastCtrlPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "MilitaryLastCtrlPanel";
  explicit MilitaryLastCtrlPanel(const PanelPlace& place);

 private:
  void onShowHandler() override;
};

using MilitaryModule = ScreenOf<ModuleShowType::LEFT, MilitaryPanel, MilitaryLastCtrlPanel>;
