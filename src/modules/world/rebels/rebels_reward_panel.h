// What the ranks of a raid win, and the player's own reward from the last one.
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
  void onShowHandler() override;
  void onHideHandler() override;
  void onSide();
  void onTake() { proxy<RebelsProxy>().takeReward(side_); }
  void onTip();
  void refresh() { proxy<RebelsProxy>().askLastRaid(); }
  void updateUI();

  TabStrip& sides_ = TabStrip::on(find("sides"));
  Button& takeBtn_ = find("takeBtn");
  RebelsRank side_ = RebelsRank::PLAYER;
  bool leadsOn_ = true;  // the player has yet to be led to the side whose reward waits
};
