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
  enum Side { PLAYERS, LEGIONS };  // the tabs
  void onShowHandler() override;
  void onHideHandler() override;
  void onSide();
  void onTake() { proxy<RebelsProxy>().takeReward(side_); }
  void onTip();
  void refresh() { proxy<RebelsProxy>().askLastRaid(); }  // its answer leads to updateUI()
  void updateUI();

  TabStrip& sides_ = TabStrip::on(find("sides"));
  Button& takeBtn_ = find("takeBtn");
  RebelsRank side_ = RebelsRank::PLAYER;
  bool leadsOn_ = true;  // the next update shows the side whose reward waits
};
