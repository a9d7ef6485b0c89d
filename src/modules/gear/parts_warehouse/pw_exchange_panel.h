// Spar for pieces, materials and boxes, within what each day allows.
#pragma once
#include "component/screen/basic_panel.h"
#include "component/widget/trade/shop_offer.h"
#include "framework/table.h"

class PWExchangePanel final : public BasicPanel {
 public:
  static constexpr auto NAME = "PWExchangePanel";
  explicit PWExchangePanel(const PanelPlace& place) : BasicPanel(place) {}
  void updateSparExchangeView();

 private:
  void onShowHandler() override { updateSparExchangeView(); }
  void drawOffer(ShopRow& shown, const Row& row, int index);
  void onExchange(const Row& row);

  ListView& list = find("list");
};
