// The small popups of the barracks.
#pragma once
#include "component/screen/basic_panel.h"

// What an arm is good at.
class BarrackSoldierTipPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "BarrackSoldierTipPanel";
  explicit BarrackSoldierTipPanel(const PanelPlace& place);
  void setSubject(int soldierId);
};

// The queue is full: its first order can be sped up, and a higher VIP level has room for more.
class BarrackTipPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "BarrackTipPanel";
  explicit BarrackTipPanel(const PanelPlace& place);

 private:
  void onShowHandler() override;
  void onBuildingChanged();
  void onVip();
  void onSpeedUp();

  Button& quickBtn_ = find("quickBtn");
  Node& vipBtn_ = find("vipBtn");
  Node& vipTxt_ = find("vipTxt");
};
