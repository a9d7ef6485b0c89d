// The troop hub: the player prepares a team and sends it out, follows those that are away, and heals the wounded.
#pragma once
#include "component/screen/basic_module.h"
#include "component/widget/ui_tab_control.h"
#include "game/proxy/army/march_proxy.h"

class TeamModule : public BasicModule {
 public:
  TeamModule();

 private:
  void onOpenModule(const ExtraMsg& extraMsg) override;
  void onMarchTime(const MarchTime& answer);
  void onSoldiersChanged();
  void onAttacking();
};

class TeamPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "TeamPanel";
  explicit TeamPanel(const PanelPlace& place);

 private:
  void onShowHandler() override { refreshBadges(); }
  bool onTabOpening(std::string_view panel);
  void refreshBadges();

  UITabControl tabs_{*this};
};
