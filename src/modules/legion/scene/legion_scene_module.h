// The screen of the player's legion. Its tabs are the camp, whose buildings lead to all that the members do together,
// the list of members, and the list of all legions.
#pragma once
#include "component/screen/basic_module.h"
#include "component/widget/ui_tab_control.h"

class LegionSceneModule : public BasicModule {
 public:
  LegionSceneModule();

 private:
  void onSightChange(bool isInSight) override;
};

class LegionScenePanel : public BasicPanel {
 public:
  static constexpr auto NAME = "LegionScenePanel";
  explicit LegionScenePanel(const PanelPlace& place);

 private:
  void onShowHandler() override { updateApplicationBadge(); }
  void updateApplicationBadge();

  UITabControl tabs_{*this};
};
