#include "modules/legion/shop/legion_shop_module.h"

#include "component/screen/node_utils.h"
#include "component/widget/heroes/hero_hall_room.h"
#include "component/widget/ui_icon.h"
#include "framework/config_data_manager.h"
#include "game/proxy/player/role_proxy.h"
#include "game/text_words.h"

LegionShopModule::LegionShopModule() {
  showActionType = ModuleShowType::LEFT;
  panels<LegionShopPanel, LegionGoodsPanel, LegionTreasureNewPanel>();
}
LegionShopPanel::LegionShopPanel(const PanelPlace& place) : BasicPanel(place) {
  frame().setTitleImg("legionShop");
  tabs.add<LegionGoodsPanel>(TextWords::get(3301));
  tabs.add<LegionTreasureNewPanel>(TextWords::get(3302));
}

LegionShopPage::LegionShopPage(const PanelPlace& place, LegionShopProxy::Currency currency)
    : BasicPanel(place, "LegionGoodsPanel"), currency_(currency) {
  setText("held/caption", currency == LegionShopProxy::SALARY ? "我的俸禄" : "我的贡献");
  listen(AppEvent::PROXY_LEGION_SHOP_INFO_UPDATE, &LegionShopPage::refresh);
  listen(AppEvent::POWER_VALUE_UPDATE, &LegionShopPage::refresh);
}
void LegionShopPage::onShowHandler() {
  refresh();
  list.jumpToTop();
}
void LegionShopPage::refresh() {
  setText("held/numTxt", std::to_string(LegionShopProxy::getHeld(currency_)));
  if (!proxy<LegionShopProxy>().isKnown()) return list.showRows(0, {});
  rows(list, ConfigDataManager::filter(ConfigData::LegionFixShopConfig, {{"consumeType", int(currency_)}}),
       &LegionShopPage::drawGoods);
}
void LegionShopPage::drawGoods(Goods& row, const Row& goods, int) {
  std::optional<int> today = proxy<LegionShopProxy>().getTodayNum(goods);
  UIIcon& icon = UIIcon::on(row.icon);
  icon.updateData({goods.num("type"), goods.num("typeID"), goods.num("num")});
  icon.writeName(row.name);
  int price = goods.num("contributeneed"), most = goods.num("exchangemax");
  row.count.setText(today ? fmt::format("今日 {}/{}", *today, most) : "");
  row.needs.setText(today ? "" : TextWords::get(3308, goods.num("legionlv")));
  row.price.setText(std::to_string(price));
  for (Node* part : {&row.caption, static_cast<Node*>(&row.price), &row.buy}) part->setVisible(today.has_value());
  NodeUtils::setEnable(row.buy, today && *today < most && price <= LegionShopProxy::getHeld(currency_));
  onTap(row.buy, &LegionShopPage::onBuy, goods);
}
void LegionShopPage::onBuy(const Row& goods) {
  if (goods.num("type") != GamePowerConfig::Hero || hasHeroHallRoom()) proxy<LegionShopProxy>().exchange(goods);
}
