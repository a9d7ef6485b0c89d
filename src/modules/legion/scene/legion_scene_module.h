// The legion's camp: its buildings lead to all that its members do together. With it the members, and all legions.
#pragma once
#include "component/screen/basic_module.h"
#include "component/widget/ui_tab_control.h"

class LegionSceneModule : public BasicModule {
 public:
  LegionSceneModule();
  void setHidden(Hidden why, bool on) override;
};

class LegionScenePanel : public BasicPanel {
 public:
  static constexpr auto NAME = "LegionScenePanel";
  explicit LegionScenePanel(const PanelPlace& place);

 private:
  void onShowHandler() override { showApplications(); }
  void showApplications();

  UITabControl tabs_{*this};
};
