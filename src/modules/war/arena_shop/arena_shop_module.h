// The arena's shop, where its score buys goods: for fights, resources, and what makes heroes stronger.
#pragma once
#include "component/screen/page_of.h"
#include "component/screen/screen_of.h"
#include "component/widget/question.h"
#include "component/widget/trade/shop_offer.h"
#include "component/widget/ui_tab_control.h"
#include "framework/table.h"

class ArenaShopPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "arenaShopPanel";  // the game's spelling; the layout has a capital A
  explicit ArenaShopPanel(const PanelPlace& place);

 private:
  void onShowHandler() override { showScore(); }
  void showScore();
  UITabControl tabs_{*this};
};

class ArenaGoodsPanel : public BasicPanel {
 protected:
  ArenaGoodsPanel(const PanelPlace& place, int page);

 private:
  void onShowHandler() override;
  void drawGoods(ShopRow& row, const Row& goods);
  std::optional<Offer> purchaseOffer(const Row& goods) const;

  int page_;  // of ArenaShopConfig
  ListView& list_ = find("listView");
};
using ArenaShopFightPanel = PageOf<ArenaGoodsPanel, "arenaShopFightPanel", 1>;
using ArenaShopResPanel = PageOf<ArenaGoodsPanel, "arenaShopResPanel", 2>;
using ArenaShopGrowPanel = PageOf<ArenaGoodsPanel, "arenaShopGrowPanel", 3>;

using ArenaShopModule = ScreenOf<ModuleShowType::NONE, ArenaShopPanel>;
