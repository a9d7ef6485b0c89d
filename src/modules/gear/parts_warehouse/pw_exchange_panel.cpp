#include "modules/gear/parts_warehouse/pw_exchange_panel.h"

#include "framework/config_data_manager.h"
#include "game/player_power_define.h"
#include "game/proxy/gear/parts_proxy.h"
#include "game/proxy/player/item_proxy.h"
#include "game/say.h"

namespace {

int spar() { return proxy<ItemProxy>().getItemNumByType(PlayerPowerDefine::POWER_PWSpar); }
int64_t priceOf(const Row& offer) { return offer.cells<RewardItem>("consume").at(0).num; }

}  // namespace

void PWExchangePanel::updateSparExchangeView() {
  setText("topPanel/numLab", std::to_string(spar()));
  auto offers = ConfigDataManager::filter(ConfigData::OrdnanceShopConfig, {});
  std::ranges::sort(offers, {}, [](const Row& row) { return row.num("sort"); });
  rows(list, offers, &PWExchangePanel::drawOffer);
}

void PWExchangePanel::drawOffer(ShopRow& shown, const Row& row) {
  onTap(shown.buyBtn, &PWExchangePanel::onExchange, row);
  shown.show({.goods = row.cells<RewardItem>("target").at(0),
              .price = row.cells<RewardItem>("consume").at(0),
              .bought = proxy<PartsProxy>().getSparExchangeTimeByID(row.num("ID")),
              .most = row.num("daymax"),
              .lack = ShopOffer::lackOf(row.cells<int>("condition")),
              .info = std::string(row.text("describe"))});
}

void PWExchangePanel::onExchange(const Row& row) {
  if (spar() < priceOf(row)) return say(8239);
  proxy<PartsProxy>().sparExchangeReq(row.num("ID"));
}
