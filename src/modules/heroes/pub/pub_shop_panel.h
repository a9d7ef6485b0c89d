// What wine points buy.
#pragma once
#include "component/screen/basic_panel.h"
#include "component/widget/trade/shop_offer.h"
#include "framework/table.h"

class PubShopPanel final : public BasicPanel {
 public:
  static constexpr auto NAME = "PubShopPanel";
  explicit PubShopPanel(const PanelPlace& place) : BasicPanel(place) {}
  void updatePubShopView();

 private:
  void onShowHandler() override;
  void drawGoods(ShopRow& row, const Row& goods, int index);
  void onExchange(int id);
};
