#include "modules/heroes/pub/pub_shop_panel.h"

#include "framework/config_data_manager.h"
#include "framework/look_up.h"
#include "game/player_power_define.h"
#include "game/proxy/heroes/pub_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/say.h"

void PubShopPanel::onShowHandler() {
  proxy<PubProxy>().askShop();
  updatePubShopView();
}

void PubShopPanel::updatePubShopView() {
  setText("points/numTxt", std::to_string(proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_jiuling)));
  if (!proxy<PubProxy>().getExchanges()) return list.awaitRows();
  std::vector<Row> all;
  for (Row goods : ConfigDataManager::table(ConfigData::DrinkChangeConfig)) all.push_back(goods);
  std::ranges::stable_sort(all, {}, [](const Row& goods) { return goods.num("order"); });
  rows(list, all, &PubShopPanel::drawGoods);
}

void PubShopPanel::drawGoods(ShopRow& row, const Row& goods, int index) {
  int id = goods.num("ID");
  const auto& exchanges = proxy<PubProxy>().getExchanges();
  const int* today = exchanges ? lookUp(*exchanges, id) : nullptr;
  onTap(row.buyBtn, &PubShopPanel::onExchange, id);
  row.show(ShopOffer::of(goods, today ? *today : 0));
  publish("item" + std::to_string(index), row.buyBtn);
}

void PubShopPanel::onExchange(int id) {
  if (!ShopOffer::of(ConfigDataManager::find(ConfigData::DrinkChangeConfig, id)).isAffordable()) return say(366010);
  proxy<PubProxy>().exchange(id);
}
