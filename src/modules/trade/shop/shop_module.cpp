#include "modules/trade/shop/shop_module.h"

#include "component/widget/trade/ui_goods_panel.h"
#include "component/widget/ui_icon.h"
#include "framework/config_data_manager.h"
#include "game/proxy/trade/item_prices.h"
#include "game/proxy/world/seasons_proxy.h"
#include "game/text_words.h"
#include "game/words.h"

ShopPanel::ShopPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("shop");
  tabs_.add<ShopResourcePanel>(TextWords::get(Words::resources));
  tabs_.add<ShopGainPanel>(TextWords::get(1602));     // 增益
  tabs_.add<ShopGrowUpPanel>(TextWords::get(1603));   // 成长
  tabs_.add<ShopSpecialPanel>(TextWords::get(1604));  // 特殊
}

ShopGoodsPanel::ShopGoodsPanel(const PanelPlace& place, int type) : BasicPanel(place, "ShopGoodsPanel"), type_(type) {
  listen(AppEvent::PROXY_SEASONS_UPDATE_WORLDLEVEL, &ShopGoodsPanel::draw);  // the world's level lowers some prices
}

void ShopGoodsPanel::draw() {
  auto goods = ConfigDataManager::filter(ConfigData::ShopConfig, {{"type", type_}});
  std::ranges::stable_sort(goods, {}, [](const Row& row) { return row.num("sort"); });
  fillCells(list_, goods, &ShopGoodsPanel::drawGoods);
}

void ShopGoodsPanel::drawGoods(Cell& cell, const Row& goods) {
  int itemId = goods.num("itemID");
  UIIcon::on(cell.icon).updateWithName({GamePowerConfig::Item, itemId, goods.num("num")}, cell.name);
  cell.info.setText(ConfigDataManager::find(ConfigData::ItemConfig, itemId).text("info"));
  cell.price.setText(std::to_string(ItemPrices::now(itemId, goods.num("goldprice"))));
  onGuardedTap(cell.buyBtn, &ShopGoodsPanel::onBuy, goods);
}

void ShopGoodsPanel::onBuy(const Row& goods) {
  constexpr int question = 1610;  // 是否花费{}元宝购买？
  module().show<UIGoodsPanel>(GoodsOffer::ofShop(goods, question));
}
