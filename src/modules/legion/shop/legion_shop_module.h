// The legion's shop: goods for contribution, and treasures for salary.
#pragma once
#include "component/screen/basic_module.h"
#include "component/screen/page_of.h"
#include "component/widget/question.h"
#include "component/widget/trade/shop_offer.h"
#include "component/widget/ui_tab_control.h"
#include "game/proxy/legion/legion_shop_proxy.h"

class LegionShopModule : public BasicModule {
 public:
  LegionShopModule();

 private:
  void onOpenModule(const ExtraMsg&) override { proxy<LegionShopProxy>().askShop(); }
};

class LegionShopPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "LegionShopPanel";
  explicit LegionShopPanel(const PanelPlace& place);

 private:
  UITabControl tabs_{*this};
};

class LegionShopPage : public BasicPanel {
 protected:
  LegionShopPage(const PanelPlace& place, LegionShopProxy::Currency currency);

 private:
  void onShowHandler() override { refresh(); }
  void refresh();
  void drawGoods(ShopRow& row, const Row& goods);
  RewardItem priceOf(const Row& goods) const;
  std::optional<Offer> purchaseOffer(const Row& goods) const;

  LegionShopProxy::Currency currency_;
  ListView& list_ = find("listView");
};
using LegionGoodsPanel = PageOf<LegionShopPage, "LegionGoodsPanel", LegionShopProxy::CONTRIBUTION>;
using LegionTreasureNewPanel = PageOf<LegionShopPage, "LegionTreasureNewPanel", LegionShopProxy::SALARY>;
