// Each price that is shown is the price that is taken.
#include "framework/config_data_manager.h"
#include "game/proxy/city/city_test.h"
#include "game/proxy/trade/item_prices.h"

namespace {

class PricesTest : public CityTest {};

TEST_F(PricesTest, areTheServersOnes) {
  server_.play("veteran");  // this player's world takes a tenth off what brings resources
  logIn();
  EXPECT_EQ(ItemPrices::now(1036, 45), 41);
  EXPECT_EQ(ItemPrices::now(4012, 45), 45);
  for (Row offer : ConfigDataManager::table(ConfigData::ShopConfig)) {
    int64_t gold = attribute(Power::POWER_gold);
    int64_t price = ItemPrices::now(offer.num("itemID"), offer.num("goldprice"));
    int held = bag_.getItemNumByType(offer.num("itemID"));
    bag_.buyGoods(offer.num("ID"), 1);
    passTime(0.1);
    if (gold < price) continue;
    EXPECT_EQ(attribute(Power::POWER_gold), gold - price) << offer.place();
    EXPECT_EQ(bag_.getItemNumByType(offer.num("itemID")), held + offer.num("num")) << offer.place();
  }
}

TEST_F(PricesTest, ofBuildingsAreLoweredAlike) {
  logIn();
  server_.give({{GamePowerConfig::Resource, Power::POWER_buildLevelUpDiscount, 50}});
  passTime(0.1);
  const AttrCell need = BuildingConfig::level(6, buildingLevel(6, 2)).cells<AttrCell>("need")[0];
  const int64_t held = attribute(need.id);
  city_.upgrade({6, 2}, BuildingProxy::PayType::RESOURCE);
  passTime(0.1);
  EXPECT_NEAR(double(held - attribute(need.id)), double(city_.getNeedNumberByDiscount(need.value)), 200)
      << "but for what the mines yield meanwhile";
}

TEST_F(PricesTest, ofWhatIsMissingGoByThePiece) {
  logIn();
  using Kind = GamePowerConfig;
  EXPECT_EQ(ItemPrices::of({Kind::Item, 4045, 7}), 35);       // sold by the piece, not by the fifty
  EXPECT_EQ(ItemPrices::of({Kind::Item, 3401, 11}), 2 * 28);  // sold by the ten alone
  EXPECT_FALSE(ItemPrices::areSold({{Kind::Item, 4045, 7}, {Kind::HeroFragment, 16, 1}}));
  int held = bag_.getItemNumByType(4012);
  auto missing = ItemPrices::missingOf({{Kind::Item, 4012, held}, {Kind::Item, 4012, held + 3}});
  ASSERT_EQ(missing.size(), 1);
  EXPECT_EQ(missing[0].num, 3);
}

}  // namespace
