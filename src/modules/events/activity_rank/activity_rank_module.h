// The ranking of a limited activity, without the activity's own screen.
#pragma once
#include "component/widget/events/ui_rank_panel.h"
#include "modules/events/activity_module.h"

class ActivityRankModule : public ActivityModule {
 public:
  ActivityRankModule();
};

class ActivityRankPanel : public ActivityPanel {
 public:
  static constexpr auto NAME = "ActivityRankPanel";
  explicit ActivityRankPanel(const PanelPlace& place) : ActivityPanel(place) { setTitle("活动排行"); }
  void updateView();

 private:
  void onShowHandler() override { updateView(); }
  UITabRankPanel rank{*this, find("rank")};
};
