#include "modules/war/arena_shop/arena_shop_module.h"

#include "component/widget/heroes/hero_hall_room.h"
#include "component/widget/offer_button.h"
#include "framework/config_data_manager.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/war/arena_proxy.h"
#include "game/text_words.h"
#include "game/words.h"

namespace {

int64_t score() { return proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_arenaGrade); }

}  // namespace

ArenaShopPanel::ArenaShopPanel(const PanelPlace& place) : BasicPanel(place, "ArenaShopPanel") {
  setTitleImg("jifenduihuan");
  tabs_.add<ArenaShopFightPanel>(TextWords::get(1810));  // 战斗
  tabs_.add<ArenaShopResPanel>(TextWords::get(Words::resources));
  tabs_.add<ArenaShopGrowPanel>(TextWords::get(1812));  // 成长
  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &ArenaShopPanel::showScore);
}

void ArenaShopPanel::showScore() { setText("topPanel/score", std::to_string(score())); }

ArenaGoodsPanel::ArenaGoodsPanel(const PanelPlace& place, int page)
    : BasicPanel(place, "ArenaGoodsPanel"), page_(page) {
  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &ArenaGoodsPanel::onShowHandler);  // the score decides what can be bought
}

// When the list is drawn anew, it stays where the player has scrolled it.
void ArenaGoodsPanel::onShowHandler() {
  fillRows(list_, ConfigDataManager::filter(ConfigData::ArenaShopConfig, {{"page", page_}}),
           &ArenaGoodsPanel::drawGoods);
}

static RewardItem priceOf(const Row& goods) {
  return {GamePowerConfig::Resource, PlayerPowerDefine::POWER_arenaGrade, goods.num("scoreprice")};
}

void ArenaGoodsPanel::drawGoods(ShopRow& row, const Row& goods) {
  offerOn(row.buyBtn, this, &ArenaGoodsPanel::purchaseOffer, goods);
  row.show({.goods = ShopOffer::goodsOf(goods), .price = priceOf(goods)});
}

std::optional<Offer> ArenaGoodsPanel::purchaseOffer(const Row& goods) const {
  auto buy = [goods] {
    if (hasRoomOrSay({ShopOffer::goodsOf(goods)})) proxy<ArenaProxy>().buyGoods(goods.num("ID"));
  };
  return Offer{.key = {goods.num("ID")}, .costs = {priceOf(goods)}, .onYes = handler(buy)};
}
