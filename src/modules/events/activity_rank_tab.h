// The tab with the ranking of a limited activity, of which its module tells the player's points:
//
//   using ConsortRankPanel = PageOf<ActivityRankTab, "ConsortRankPanel">;
#pragma once
#include "component/screen/page_of.h"
#include "component/widget/events/ui_rank_panel.h"
#include "modules/events/activity_module.h"

class ActivityRankTab : public ActivityPanel {
 protected:
  explicit ActivityRankTab(const PanelPlace& place);

 private:
  void onShowHandler() override;
  void update() override;
  void onRanking(int activityId);
  std::optional<int64_t> points_;  // that are shown
  UITabRankPanel rank{*this, find("rank")};
};
