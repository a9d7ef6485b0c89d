#include "modules/legion/shop/legion_shop_module.h"

#include "component/widget/heroes/hero_hall_room.h"
#include "component/widget/offer_button.h"
#include "framework/config_data_manager.h"
#include "game/proxy/player/role_proxy.h"
#include "game/text_words.h"

LegionShopModule::LegionShopModule() {
  showActionType = ModuleShowType::LEFT;
  addPanels<LegionShopPanel>();
}

LegionShopPanel::LegionShopPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("legionShop");
  tabs_.add<LegionGoodsPanel>(TextWords::get(3301));        // 贡献兑换
  tabs_.add<LegionTreasureNewPanel>(TextWords::get(3302));  // 俸禄兑换
}

LegionShopPage::LegionShopPage(const PanelPlace& place, LegionShopProxy::Currency currency)
    : BasicPanel(place, "LegionGoodsPanel"), currency_(currency) {
  setText("held/caption", TextWords::get(currency == LegionShopProxy::SALARY ? 3309 : 3310));  // 我的俸禄 / 我的贡献
  listen(AppEvent::PROXY_LEGION_SHOP_INFO_UPDATE, &LegionShopPage::refresh);
  listen(AppEvent::POWER_VALUE_UPDATE, &LegionShopPage::refresh);
}

void LegionShopPage::refresh() {
  setText("held/numTxt", std::to_string(LegionShopProxy::getOwned(currency_)));
  if (!proxy<LegionShopProxy>().isKnown()) return list_.showWaiting();
  const auto goods = ConfigDataManager::filter(ConfigData::LegionFixShopConfig, {{"consumeType", int(currency_)}});
  fillRows(list_, goods, &LegionShopPage::drawGoods);
}

void LegionShopPage::drawGoods(ShopRow& row, const Row& goods) {
  std::optional<int> boughtToday = proxy<LegionShopProxy>().getTodayNum(goods);  // none: not offered yet
  offerOn(row.buyBtn, this, &LegionShopPage::purchaseOffer, goods);
  row.show({.goods = ShopOffer::goodsOf(goods),
            .price = priceOf(goods),
            .bought = boughtToday.value_or(0),
            .most = boughtToday ? goods.num("exchangemax") : 0,
            .lack = boughtToday ? "" : TextWords::get(3308, goods.num("legionlv"))});  // 同盟{}级开放
  for (Node* part : std::initializer_list<Node*>{&row.coin, &row.price, &row.buyBtn})
    part->setVisible(boughtToday.has_value());
}

RewardItem LegionShopPage::priceOf(const Row& goods) const {
  const bool isSalary = currency_ == LegionShopProxy::SALARY;
  const int attribute = isSalary ? LegionShopProxy::salaryAttribute : PlayerPowerDefine::POWER_contribute;
  return {GamePowerConfig::Resource, attribute, goods.num("contributeneed")};
}

std::optional<Offer> LegionShopPage::purchaseOffer(const Row& goods) const {
  auto buy = [goods] {
    if (hasRoomOrSay({ShopOffer::goodsOf(goods)})) proxy<LegionShopProxy>().exchange(goods);
  };
  return Offer{.key = {goods.num("ID")}, .costs = {priceOf(goods)}, .onYes = handler(buy)};
}
