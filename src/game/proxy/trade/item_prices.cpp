#include "game/proxy/trade/item_prices.h"

#include <cmath>

#include "framework/config_data_manager.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/world/seasons_proxy.h"
#include "platform/core/whole.h"

int64_t ItemPrices::now(int itemId, int64_t listedPrice) {
  const bool isLowered = ConfigDataManager::find(ConfigData::ItemConfig, itemId).num("itemCoupon") == 1;
  if (!isLowered) return listedPrice;
  return toWhole<int64_t>(std::ceil(double(listedPrice) * proxy<SeasonsProxy>().getResCoupon()));
}

Row ItemPrices::offerOf(int itemId) {
  auto offers = ConfigDataManager::filter(ConfigData::ShopConfig, {{"itemID", itemId}});
  auto smallest = std::ranges::min_element(offers, {}, [](const Row& offer) { return offer.num("num"); });
  return smallest == offers.end() ? Row() : *smallest;
}

int64_t ItemPrices::of(const RewardItem& items) {
  Row offer = items.power == GamePowerConfig::Item ? offerOf(items.typeid_) : Row();
  if (!offer) return 0;
  int64_t piecesInOffer = std::max(1, offer.num("num"));
  int64_t offersNeeded = (items.num + piecesInOffer - 1) / piecesInOffer;  // rounded up
  return offersNeeded * now(items.typeid_, offer.num("goldprice"));
}

int64_t ItemPrices::of(const std::vector<RewardItem>& items) {
  int64_t gold = 0;
  for (const RewardItem& item : items) gold += of(item);
  return gold;
}

bool ItemPrices::areSold(const std::vector<RewardItem>& items) {
  auto isSold = [](const RewardItem& item) { return item.power == GamePowerConfig::Item && offerOf(item.typeid_); };
  return std::ranges::all_of(items, isSold);
}

std::vector<RewardItem> ItemPrices::missingOf(const std::vector<RewardItem>& costs) {
  std::vector<RewardItem> missing;
  for (const RewardItem& cost : costs) {
    int64_t owned = proxy<RoleProxy>().getRolePowerValue(cost);
    if (owned < cost.num) missing.push_back({cost.power, cost.typeid_, cost.num - owned});
  }
  return missing;
}

std::vector<RewardItem> ItemPrices::heldOf(std::vector<RewardItem> costs) {
  for (RewardItem& cost : costs) cost.num = std::min(cost.num, proxy<RoleProxy>().getRolePowerValue(cost));
  return costs;
}
