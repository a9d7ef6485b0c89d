#include "game/product_price.h"

#include "game/building_config.h"

std::vector<RewardItem> productPrice(int buildingType, Row product) {
  using Kind = GamePowerConfig;
  using Types = BuildingTypeConfig;
  if (buildingType == Types::SCIENCE) return product.cells<RewardItem>("need");

  // Some columns hold only pairs of a thing and its number: the building then tells of which kind they are.
  std::vector<RewardItem> price;
  auto add = [&](int power, std::string_view column) {
    for (const auto& [id, num] : product.cells<AttrCell>(column)) price.push_back({power, id, num});
  };

  add(Kind::Resource, "need");
  if (buildingType == Types::MAKE) {
    add(Kind::Item, "itemneed");
  } else {
    std::ranges::copy(product.cells<RewardItem>("itemneed"), std::back_inserter(price));
  }
  if (buildingType == Types::REFORM) add(Kind::Soldier, "tankneed");
  return price;
}

std::vector<RewardItem> multiplied(std::vector<RewardItem> price, int64_t count) {
  for (RewardItem& part : price) part.num *= count;
  return price;
}

int64_t reducedPrice(int64_t amount, int64_t percent) {
  const int64_t divisor = 100 + std::max<int64_t>(0, percent);
  return (amount * 100 + divisor - 1) / divisor;
}
