// What the next star gives an adviser, and what it costs. (AdvancePanel merges several advisers.)
#pragma once
#include "component/screen/basic_panel.h"
#include "component/widget/cost_icons.h"
#include "component/widget/trade/ui_pay_panel.h"
#include "game/proxy/gear/consigliere_proxy.h"

class AdvancedPanel final : public BasicPanel {
 public:
  static constexpr auto NAME = "AdvancedPanel";
  explicit AdvancedPanel(const PanelPlace& place);
  void setSubject(Id id);

 private:
  void drawSide(const char* side, const AdviserInfo& adviser, int stars);  // "now" or "next", as the layout calls it
  std::optional<Offer> nextStarOffer();
  void pay();
  std::optional<PayOffer> payOffer() const;
  void onLevelUpSuccess();
  void draw();

  Id adviserId_;
  int shownStars_ = 0;
  Button& starUpBtn_ = find("starUpBtn");
  CostIcons costs_{getPanelRoot(), 5, StringUtils::formatNumberByK};
};
