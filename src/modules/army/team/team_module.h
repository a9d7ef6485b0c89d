// The troop hub: the player prepares a team and sends it out, follows those that are away, and heals the wounded.
#pragma once
#include "component/screen/basic_module.h"
#include "component/widget/ui_tab_control.h"
#include "game/proxy/army/march_proxy.h"
#include "game/proxy/army/team_proxy.h"

class TeamModule : public BasicModule {
 public:
  TeamModule();

  // Sends the team to the place that the hub was opened for.
  void attack(const TeamSlots& team);
  // False if that place is gone: the player has been told then, and the hub closes.
  bool hasGoalOrLeave();

 private:
  void onOpenModule(const ExtraMsg& extraMsg) override;
  void onMarchTime(const MarchTime& answer);
  void onSoldiers();
  void onAttacking();
  void onSaved(SavedTeam team);

  TeamOpen target_;
};

class TeamPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "TeamPanel";
  explicit TeamPanel(const PanelPlace& place);

 private:
  void onShowHandler() override { refreshBadges(); }
  bool onTab(std::string_view panel);
  void refreshBadges();

  UITabControl tabs_{*this};
};
