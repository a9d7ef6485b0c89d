#include "modules/gear/parts_warehouse/pw_exchange_panel.h"

#include "framework/config_data_manager.h"
#include "game/player_power_define.h"
#include "game/proxy/gear/parts_proxy.h"
#include "game/proxy/player/item_proxy.h"
#include "game/say.h"

void PWExchangePanel::updateSparExchangeView() {
  setText("topPanel/numLab", std::to_string(proxy<ItemProxy>().getItemNumByType(PlayerPowerDefine::POWER_PWSpar)));
  auto offers = ConfigDataManager::filter(ConfigData::OrdnanceShopConfig, {});
  std::ranges::sort(offers, {}, [](const Row& row) { return row.num("sort"); });
  rows(list, offers, &PWExchangePanel::drawOffer);
}

void PWExchangePanel::drawOffer(ShopRow& shown, const Row& row) {
  onTap(shown.buyBtn, &PWExchangePanel::onExchange, row);
  shown.show(ShopOffer::of(row, proxy<PartsProxy>().getSparExchangeTimeByID(row.num("ID"))));
}

void PWExchangePanel::onExchange(const Row& row) {
  if (!ShopOffer::of(row).isAffordable()) return say(8239);
  proxy<PartsProxy>().sparExchangeReq(row.num("ID"));
}
