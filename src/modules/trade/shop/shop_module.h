// The item shop: goods for gold on four pages.
#pragma once
#include "component/screen/page_of.h"
#include "component/screen/screen_of.h"
#include "component/widget/ui_tab_control.h"
#include "framework/table.h"

class ShopPanel final : public BasicPanel {
 public:
  static constexpr auto NAME = "ShopPanel";
  explicit ShopPanel(const PanelPlace& place);

 private:
  UITabControl tabs_{*this};
};

class ShopGoodsPanel : public BasicPanel {
 protected:
  ShopGoodsPanel(const PanelPlace& place, int type);

 private:
  struct Cell {
    Node& root;
    Node& icon = root.find("icon");
    Text& name = root.find("nameTxt");
    Text& info = root.find("infoTxt");
    Text& price = root.find("priceTxt");
    Button& buyBtn = root.find("buyBtn");
  };
  void onShowHandler() override { draw(); }
  void draw();
  void drawGoods(Cell& cell, const Row& goods);
  void onBuy(const Row& goods);

  int type_;  // of the goods, as in ShopConfig
  ListView& list_ = find("list");
};

// The last parameter is the type of goods in ShopConfig.
using ShopResourcePanel = PageOf<ShopGoodsPanel, "ShopResourcePanel", 1>;
using ShopGainPanel = PageOf<ShopGoodsPanel, "ShopGainPanel", 2>;
using ShopGrowUpPanel = PageOf<ShopGoodsPanel, "ShopGrowUpPanel", 3>;
using ShopSpecialPanel = PageOf<ShopGoodsPanel, "ShopSpecialPanel", 4>;

using ShopModule = ScreenOf<ModuleShowType::LEFT, ShopPanel>;
