// A gift for a player who joins a legion, and the ways into one until he has.
#pragma once
#include "component/screen/screen_of.h"

class LegionGiftPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "LegionGiftPanel";
  explicit LegionGiftPanel(const PanelPlace& place);

 private:
  void onShowHandler() override { refresh(); }
  void refresh();
  void onFound() { enter("LegionCreatePanel"); }
  void onJoin() { enter(""); }
  // Opens this page of the LegionApplyModule; empty: the page that it chooses itself.
  void enter(const std::string& panel);
  void onTake();
};

using LegionGiftModule = PopupOf<LegionGiftPanel>;
