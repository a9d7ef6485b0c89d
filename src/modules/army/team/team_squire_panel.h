// The first of the saved teams, to be changed and kept as one of them. The hub shows it only when it is opened with
// this panel's name.
#pragma once
#include "component/widget/army/ui_team_mi_panel.h"
#include "modules/army/team/team_module.h"

class TeamSquirePanel final : public BasicPanel {
 public:
  static constexpr auto NAME = "TeamSquirePanel";
  explicit TeamSquirePanel(const PanelPlace& place);

 private:
  void onShowHandler() override;
  void onHideHandler() override { form_.forget(); }
  void prepare(const TeamSlots& team);
  void onSave(const TeamSlots& team);

  UITeamMiPanel form_{*this, find("form")};
};
