// Prepares a team: the one that defends the city, or one for the place that the hub was opened for.
#pragma once
#include "component/widget/army/ui_team_mi_panel.h"
#include "game/proxy/army/team_proxy.h"

class TeamSetPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "TeamSetPanel";
  explicit TeamSetPanel(const PanelPlace& place);
  void prepare(const TeamOpen& target);
  void onMarchTime(const MarchTime& answer);
  void update() override { hasTargetOrLeave(); }
  void onSoldiersChanged();  // soldiers have left the city, come home or been healed
  void onMarched() { isStale_ = true; }

 private:
  void onShowHandler() override;
  void prepareAgain();
  // False if the city or the war that the team is for is gone. Then this says so and closes the hub.
  bool hasTargetOrLeave();
  void onSave(const TeamSlots& team);
  void onSaved(SavedTeam team);
  void onFight(const TeamSlots& team);

  TeamOpen target_;
  int marchTime_ = 0;     // seconds; 0 until the server has answered
  bool isStale_ = false;  // the team was made of other soldiers than are here now
  UITeamMiPanel form_{*this, find("form")};
};
