// The tab with the ranking of a limited activity. Each screen says what the player has reached:
//
//   class ConsortRankPanel : public ActivityRankTab {
//    public:
//     static constexpr auto NAME = "ConsortRankPanel";
//     explicit ConsortRankPanel(const PanelPlace& place) : ActivityRankTab(place) {}
//    private:
//     std::optional<int64_t> points(int activityId) const override;
//   };
#pragma once
#include "component/widget/events/ui_rank_panel.h"
#include "modules/events/activity_module.h"

class ActivityRankTab : public BasicPanel {
 protected:
  explicit ActivityRankTab(const PanelPlace& place);
  virtual std::optional<int64_t> points(int activityId) const = 0;  // none: as the ranking tells

 private:
  void onShowHandler() override;
  void onRanking(int activityId);
  UITabRankPanel rank{*this, find("rank")};
};
