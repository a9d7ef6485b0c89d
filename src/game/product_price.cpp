#include "game/product_price.h"

#include "game/building_config.h"
#include "game/proxy/city/technology_proxy.h"

std::vector<RewardItem> productPrice(int buildingType, Row product) {
  using Kind = GamePowerConfig;
  using Types = BuildingTypeConfig;

  // Some columns hold only pairs of a thing and its number: the building then tells of which kind they are.
  std::vector<RewardItem> price;
  auto add = [&](int kind, std::string_view column) {
    for (const auto& [id, num] : product.cells<AttrCell>(column)) price.push_back({kind, id, num});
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

std::vector<RewardItem> sciencePrice(Row level, int64_t percentOff) {
  std::vector<RewardItem> price = level.cells<RewardItem>("need");
  if (!TechnologyProxy::isResourcesType(level.num("scienceType"))) return price;

  // Each amount is divided by 1 + percentOff / 100 and rounded up, so that 16 percent make 250 of 290.
  const int64_t divisor = 100 + std::max<int64_t>(0, percentOff);
  for (RewardItem& part : price) part.num = (part.num * 100 + divisor - 1) / divisor;
  return price;
}

std::vector<RewardItem> multiplied(std::vector<RewardItem> price, int64_t count) {
  for (RewardItem& part : price) part.num *= count;
  return price;
}
