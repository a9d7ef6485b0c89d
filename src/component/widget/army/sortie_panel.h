// The screen on which the player prepares a team against soldiers that no player commands. A panel based on it says whom
// to fight:
//
//   void DungeonCityPanel::setSubject(...) { prepare({.battleType = BattleType::level, .id = stage, ...}); }
#pragma once
#include "component/screen/basic_panel.h"
#include "component/widget/army/ui_team_detail_panel.h"

class SortiePanel : public BasicPanel {
 protected:
  explicit SortiePanel(const PanelPlace& place) : BasicPanel(place, "SortiePanel") {
    setTitleImg("budui");
    frame().setBgType(ModulePanelBgType::TEAM);
  }
  void prepare(const SortieTarget& target) {
    sortie_.show(target);
    showPanelAction();
  }
  UITeamDetailPanel sortie_{*this, find("sortie")};
};
