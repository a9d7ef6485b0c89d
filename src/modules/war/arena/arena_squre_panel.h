// The team that fights for the player in the arena, in his challenges and in those of others.
#pragma once
#include "component/widget/army/ui_team_mi_panel.h"
#include "modules/war/arena/arena_module.h"

class ArenaSqurePanel : public BasicPanel {
 public:
  static constexpr auto NAME = "ArenaSqurePanel";
  explicit ArenaSqurePanel(const PanelPlace& place);

 private:
  void onShowHandler() override;
  void onHideHandler() override { form_.forget(); }
  void onSave(const TeamSlots& team);
  void onHistory();
  void refresh();

  UITeamMiPanel form_{*this, find("form")};
};
