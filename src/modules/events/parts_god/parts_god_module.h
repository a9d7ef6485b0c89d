// The ordnance forging: a tab with the forge, and one with the ranking of those who forged most.
#pragma once
#include "component/widget/events/ui_rank_panel.h"
#include "component/widget/ui_tab_control.h"
#include "game/proxy/events/forging_proxy.h"
#include "modules/events/activity_module.h"

class PartsGodModule : public ActivityModule {
 public:
  PartsGodModule();
};

class PartsGodCreatePanel : public BasicPanel {
 public:
  static constexpr auto NAME = "PartsGodCreatePanel";
  explicit PartsGodCreatePanel(const PanelPlace& place);

 private:
  void onShowHandler() override;
  bool onTab(std::string_view panel);

  UITabControl tabs{*this};
};

class PartsGodRankPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "PartsGodRankPanel";
  explicit PartsGodRankPanel(const PanelPlace& place) : BasicPanel(place) {}
  void onRanking(int activityId);

 private:
  void onShowHandler() override;
  UITabRankPanel rank{*this, find("rank")};
};
