// The arena's shop, where its score buys goods: for fights, resources, and what makes heroes stronger.
#pragma once
#include "component/screen/basic_module.h"
#include "component/screen/page_of.h"
#include "component/widget/trade/shop_offer.h"
#include "component/widget/ui_tab_control.h"
#include "framework/table.h"

class ArenaShopModule : public BasicModule {
 public:
  ArenaShopModule();
};

class ArenaShopPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "arenaShopPanel";
  explicit ArenaShopPanel(const PanelPlace& place);
  void onScore();

 private:
  void onShowHandler() override { showScore(); }
  void showScore();
  UITabControl tabs{*this};
};

class ArenaGoodsPanel : public BasicPanel {
 protected:
  ArenaGoodsPanel(const PanelPlace& place, int page) : BasicPanel(place, "ArenaGoodsPanel"), page_(page) {}

 private:
  void onShowHandler() override;
  void draw(ShopRow& row, const Row& goods, int index);
  void onBuy(const Row& goods);

  int page_;
  ListView& list = find("listView");
};
using ArenaShopFightPanel = PageOf<ArenaGoodsPanel, "arenaShopFightPanel", 1>;
using ArenaShopResPanel = PageOf<ArenaGoodsPanel, "arenaShopResPanel", 2>;
using ArenaShopGrowPanel = PageOf<ArenaGoodsPanel, "arenaShopGrowPanel", 3>;
