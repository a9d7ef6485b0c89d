// The team that fights for the player in every attack on the world boss.
#pragma once
#include "component/widget/army/ui_team_mi_panel.h"
#include "modules/war/world_boss/world_boss_module.h"

class WorldBossTeamSetPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "WorldBossTeamSetPanel";
  explicit WorldBossTeamSetPanel(const PanelPlace& place);
  void setSubject(const std::string& bossName);

 private:
  void onSave(const TeamSlots& team) { proxy<WorldBossProxy>().saveTeam(team); }
  void onSaved();

  std::string bossName_;
  UITeamMiPanel form_{*this, find("form")};
};
