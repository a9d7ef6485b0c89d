// The rewards for the ranks of a raid, and the player's own from the last one.
#pragma once
#include "component/screen/basic_panel.h"
#include "component/widget/events/ui_rank_panel.h"
#include "component/widget/tab_strip.h"
#include "game/proxy/world/rebels_proxy.h"

class RebelsRewardPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "RebelsRewardPanel";
  explicit RebelsRewardPanel(const PanelPlace& place);

 private:
  enum Tab { PLAYERS, LEGIONS };
  RebelsRank shownRanking() const { return tabs_.selected() == PLAYERS ? RebelsRank::PLAYER : RebelsRank::LEGION; }
  void onShowHandler() override;
  void onHideHandler() override;
  void onTabSelected();
  void onTake() { proxy<RebelsProxy>().takeReward(shownRanking()); }
  void onTip();
  void askLastRaid() { proxy<RebelsProxy>().askLastRaid(); }  // its answer leads to updateUI()
  void updateUI();

  TabStrip& tabs_ = TabStrip::on(find("sides"));
  Button& takeBtn_ = find("takeBtn");
  bool mayChangeTab_ = true;  // the next update opens the legion's tab if only its reward waits
};
