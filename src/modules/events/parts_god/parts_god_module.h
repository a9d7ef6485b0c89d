// The ordnance forging: a tab with the forge, and one with the ranking of those who forged most.
#pragma once
#include "component/screen/basic_module.h"
#include "component/widget/events/ui_rank_panel.h"
#include "component/widget/ui_tab_control.h"
#include "game/proxy/events/forging_proxy.h"

class PartsGodModule : public BasicModule {
 public:
  PartsGodModule();
  int activityId() const { return activityId_; }
  const LimitActivityInfo* activity() const { return proxy<ActivityProxy>().getLimitActivityInfoById(activityId_); }

 private:
  void onOpenModule(const ExtraMsg& extraMsg) override;
  int activityId_ = 0;
};

class PartsGodCreatePanel : public BasicPanel {
 public:
  static constexpr auto NAME = "PartsGodCreatePanel";
  explicit PartsGodCreatePanel(const PanelPlace& place);
  void showTabs();

 private:
  void update() override;
  bool onTab(std::string_view panel);

  UITabControl tabs{*this};
  int seconds_ = 0;  // since the ranking was asked for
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
