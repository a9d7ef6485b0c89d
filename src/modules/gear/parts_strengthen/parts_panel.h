// What the tabs have in common: the part, and what it is worth.
#pragma once
#include "component/screen/basic_panel.h"
#include "component/widget/gear/parts_lines.h"
#include "game/game_power_config.h"

class PartsPanel : public BasicPanel {
 public:
  explicit PartsPanel(const PanelPlace& place);
  virtual void updatePanelInfo() = 0;
  virtual void updateCosts() = 0;  // the player may have more or less to pay with

 protected:
  const OrdnanceInfo& part() const;
  void showPart(const OrdnanceInfo& part);
  void showLines(const RichLabelLines& lines) const;
  void setHighest(bool isHighest);  // such a part is offered nothing more
  void play(const char* effect);    // plays an effect on the part
  static bool canPay(const RewardItem& cost);
  Node &partIcon = find("head/icon"), &info = find("info");

 private:
  void onShowHandler() override { updatePanelInfo(); }
};
