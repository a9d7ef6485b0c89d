#include "modules/gear/parts_warehouse/pw_exchange_panel.h"

#include "component/widget/offer_button.h"
#include "framework/config_data_manager.h"
#include "game/player_power_define.h"
#include "game/proxy/gear/parts_proxy.h"
#include "game/proxy/player/item_proxy.h"

void PWExchangePanel::updateSparExchangeView() {
  constexpr int spar = PlayerPowerDefine::POWER_PWSpar;  // the kind of an item, unlike other powers
  setText("topPanel/numLab", std::to_string(proxy<ItemProxy>().getItemNumByType(spar)));
  auto allGoods = ConfigDataManager::filter(ConfigData::OrdnanceShopConfig, {});
  std::ranges::sort(allGoods, {}, [](const Row& goods) { return goods.num("sort"); });
  fillRows(list_, allGoods, &PWExchangePanel::drawGoods);
}

void PWExchangePanel::drawGoods(ShopRow& row, const Row& goods) {
  offerOn(row.buyBtn, this, &PWExchangePanel::exchangeOffer, goods.num("ID"));
  const int takenToday = proxy<PartsProxy>().getSparExchangeTimeByID(goods.num("ID"));
  row.show(ShopOffer::of(goods, takenToday));
}

std::optional<Offer> PWExchangePanel::exchangeOffer(int id) const {
  ShopOffer offer = ShopOffer::of(ConfigDataManager::find(ConfigData::OrdnanceShopConfig, id));
  const int takenToday = proxy<PartsProxy>().getSparExchangeTimeByID(id);
  return Offer{.key = {id, offer.price.num},
               .level = takenToday,
               .costs = {offer.price},
               .onYes = handler([id] { proxy<PartsProxy>().sparExchangeReq(id); }),
               .whyNot = offer.isAffordable() ? 0 : 8239};  // 晶石不足
}
