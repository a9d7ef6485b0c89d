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
  // The ranking's tab is hidden while the activity has no ranking.
  template <class P>
  void addRanking(const std::string& title) {
    tabs_.add<P>(title);
    rankingPanel_ = P::NAME;
  }
  void onShowHandler() override;
  UITabControl tabs_{*this};

 private:
  bool onTab(std::string_view panel);  // false: the tab can't be changed now
  ModulePanelBgType ground_;           // behind all tabs but the ranking
  std::string_view rankingPanel_;
};

// Shows the ranking, with the player's own points as the activity's module tells them.
class ActivityRankTab : public ActivityPanel {
 protected:
  explicit ActivityRankTab(const PanelPlace& place);

 private:
  void onShowHandler() override;
  void update() override;
  void draw();
  void onRanking(int rankedActivityId);

  std::optional<int64_t> points_;  // the player's own, as they are shown
  UITabRankPanel rank_{*this, find("rank")};
};
