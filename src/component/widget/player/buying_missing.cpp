#include "component/widget/player/buying_missing.h"

#include "framework/config_data_manager.h"
#include "game/proxy/trade/item_prices.h"
#include "game/text_words.h"

Offer offerForMissing(Offer offer, const std::vector<RewardItem>& costs, int questionText) {
  constexpr int notSold = 290068;  // 材料不足，且无法用元宝购买
  int64_t gold = 0;
  std::string names;
  for (const RewardItem& item : ItemPrices::missingOf(costs)) {
    // These are not sold. The caller has checked that other pieces can replace them.
    if (item.power == GamePowerConfig::HeroFragment) continue;
    if (!ItemPrices::areSold({item}) && !offer.whyNot) offer.whyNot = notSold;

    gold += ItemPrices::of(item);
    std::string_view name = ConfigDataManager::find(ConfigData::ItemConfig, item.typeid_).text("name");
    names += (names.empty() ? "" : ",") + std::string(name);
  }

  offer.gold = gold;
  offer.costs = ItemPrices::heldOf(costs);
  if (gold > 0) offer.content = TextWords::get(questionText, names, gold, names);
  return offer;
}
