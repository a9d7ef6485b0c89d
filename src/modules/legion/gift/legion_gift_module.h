// A gift for a player who joins a legion. Until he has joined one, the popup leads him to the legions.
#pragma once
#include "component/screen/screen_of.h"

class LegionGiftPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "LegionGiftPanel";
  explicit LegionGiftPanel(const PanelPlace& place);

 private:
  void onShowHandler() override { refresh(); }
  void refresh();
  void onFound() { openLegionApply("LegionCreatePanel"); }
  void onJoin() { openLegionApply(""); }
  void openLegionApply(const std::string& page);  // empty: the page that LegionApplyModule chooses itself
  void onTake();
};

using LegionGiftModule = PopupOf<LegionGiftPanel>;
