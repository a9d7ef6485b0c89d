// An activity with a ranking: the frame that holds its tabs, and the tab that shows the ranking.
//
//   using ConsortRankPanel = PageOf<ActivityRankTab, "ConsortRankPanel">;
//
//   ConsortPanel::ConsortPanel(const PanelPlace& place) : RankedActivityPanel(place) {
//     tabs_.add<ConsortInfoPanel>("拜访");
//     addRanking<ConsortRankPanel>("排行");
//   }
#pragma once
#include "component/screen/page_of.h"
#include "component/widget/events/ui_rank_panel.h"
#include "component/widget/ui_tab_control.h"
#include "modules/events/activity_module.h"

// The frame's tabs can't be changed while the screen is busy.
class RankedActivityPanel : public ActivityPanel {
 protected:
  explicit RankedActivityPanel(const PanelPlace& place, ModulePanelBgType ground = ModulePanelBgType::ACTIVITY);
  template <class P>
  void addRanking(const std::string& title) {  // the tab is seen if the activity has a ranking
    tabs_.add<P>(title);
    ranking_ = P::NAME;
  }
  void onShowHandler() override;
  UITabControl tabs_{*this};

 private:
  bool onTab(std::string_view panel);
  ModulePanelBgType ground_;
  std::string_view ranking_;
};

// The activity's module tells the player's points.
class ActivityRankTab : public ActivityPanel {
 protected:
  explicit ActivityRankTab(const PanelPlace& place);

 private:
  void onShowHandler() override;
  void update() override;
  void draw();
  void onRanking(int activityId);
  std::optional<int64_t> points_;  // the points that are shown
  UITabRankPanel rank_{*this, find("rank")};
};
