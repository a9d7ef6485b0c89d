// The activity shop. One page has a seller with discounts and the black market, the other one special goods.
#pragma once
#include "component/widget/ui_tab_control.h"
#include "game/proxy/events/activity_shop_proxy.h"
#include "modules/events/activity_module.h"

class ActivityShopModule final : public ActivityModule {
 public:
  ActivityShopModule();
  void showPurchase(ShopSeller::Kind kind, int goodsId);  // in a popup

 private:
  void onBought(const ShopBuyResult& result);
};

class ActivityShopPanel final : public ActivityPanel {
 public:
  static constexpr auto NAME = "ActivityShopPanel";
  explicit ActivityShopPanel(const PanelPlace& place);

 private:
  void onHelp();
  UITabControl tabs_{*this};
};

struct MarketCell {
  Node& root;
  Node& icon = root.find("icon");
  Node& buy = root.find("buyBtn");
  Text& left = root.find("leftTxt");
  Text& price = root.find("priceTxt");
  void show(const ShopGoods& goods);
};

class ActivityShopSpecialPanel final : public ActivityPanel {
 public:
  static constexpr auto NAME = "ActivityShopSpecialPanel";
  explicit ActivityShopSpecialPanel(const PanelPlace& place) : ActivityPanel(place) {
    listen(AppEvent::PROXY_ACTIVITY_SHOP_UPDATE, &ActivityShopSpecialPanel::draw);
  }

 private:
  void onShowHandler() override;
  void update() override;
  void drawGoods(MarketCell& cell, const ShopGoods& goods);
  void onGoods(int goodsId);
  void draw();

  int64_t timeLeft_ = 0;  // seconds that the seller had left at the last update()
  ListView& list_ = find("list");
};
