#include "modules/heroes/pub/pub_shop_panel.h"

#include "component/widget/offer_button.h"
#include "framework/config_data_manager.h"
#include "framework/look_up.h"
#include "game/player_power_define.h"
#include "game/proxy/heroes/pub_proxy.h"
#include "game/proxy/player/role_proxy.h"

void PubShopPanel::onShowHandler() {
  proxy<PubProxy>().askShop();
  updatePubShopView();
}

void PubShopPanel::updatePubShopView() {
  setText("points/numTxt", std::to_string(proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_jiuling)));
  if (!proxy<PubProxy>().getExchanges()) return list_.showWaiting();

  auto allGoods = ConfigDataManager::filter(ConfigData::DrinkChangeConfig, {});
  std::ranges::stable_sort(allGoods, {}, [](const Row& goods) { return goods.num("order"); });
  fillRows(list_, allGoods, &PubShopPanel::drawGoods);
}

void PubShopPanel::drawGoods(ShopRow& row, const Row& goods, int index) {
  int id = goods.num("ID");
  offerOn(row.buyBtn, this, &PubShopPanel::exchangeOffer, id);
  row.show(ShopOffer::of(goods, exchangedToday(id)));
  exposeToGuide("item" + std::to_string(index), row.buyBtn);
}

int PubShopPanel::exchangedToday(int id) {
  const auto& exchanges = proxy<PubProxy>().getExchanges();
  const int* today = exchanges ? lookUp(*exchanges, id) : nullptr;
  return today ? *today : 0;
}

std::optional<Offer> PubShopPanel::exchangeOffer(int id) const {
  ShopOffer offer = ShopOffer::of(ConfigDataManager::find(ConfigData::DrinkChangeConfig, id));
  return Offer{.key = {id, offer.price.num},
               .level = exchangedToday(id),
               .costs = {offer.price},
               .onYes = handler([id] { proxy<PubProxy>().exchange(id); }),
               .whyNot = offer.isAffordable() ? 0 : 366010};  // 酒筹不足
}
