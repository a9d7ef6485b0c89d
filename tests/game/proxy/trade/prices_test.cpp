// Each price that is shown is the price that is taken.
#include "framework/config_data_manager.h"
#include "game/proxy/city/city_test.h"
#include "game/proxy/trade/item_prices.h"

namespace {

using Kind = GamePowerConfig;

constexpr int kLargeSilver = 1036, kTornPage = 3401, kArtManual = 4012, kStarJade = 4045;  // items

class PricesTest : public CityTest {};

TEST_F(PricesTest, theShopTakesWhatItsPricesSay) {
  server_.play("veteran");  // this player's world takes a tenth off what brings resources
  logIn();
  EXPECT_EQ(ItemPrices::now(kLargeSilver, 45), 41);
  EXPECT_EQ(ItemPrices::now(kArtManual, 45), 45);

  for (Row offer : ConfigDataManager::table(ConfigData::ShopConfig)) {
    const int item = offer.num("itemID");
    const int64_t price = ItemPrices::now(item, offer.num("goldprice"));
    const int64_t goldBefore = attribute(Power::POWER_gold);
    const int heldBefore = bag_.getItemNumByType(item);

    bag_.buyGoods(offer.num("ID"), 1);
    passTime(0.1);

    if (goldBefore < price) continue;  // the player can't pay for this one
    EXPECT_EQ(attribute(Power::POWER_gold), goldBefore - price) << offer.place();
    EXPECT_EQ(bag_.getItemNumByType(item), heldBefore + offer.num("num")) << offer.place();
  }
}

TEST_F(PricesTest, aDiscountLowersThePriceOfAnUpgrade) {
  constexpr BuildingPos farm{6, 2};
  logIn();
  server_.give({{Kind::Resource, Power::POWER_buildLevelUpDiscount, 50}});
  passTime(0.1);
  const AttrCell need = BuildingConfig::level(farm.buildingType, levelOf(farm)).cells<AttrCell>("need")[0];
  const int64_t heldBefore = attribute(need.id);

  city_.upgrade(farm, BuildingProxy::PayType::RESOURCE);
  passTime(0.1);

  const int64_t paid = heldBefore - attribute(need.id);
  EXPECT_NEAR(double(paid), double(city_.getNeedNumberByDiscount(need.value)), 200)
      << "but for what the mines yield meanwhile";
}

TEST_F(PricesTest, missingItemsCostAsManySmallestPacksAsTheyTake) {
  logIn();
  EXPECT_EQ(ItemPrices::of({Kind::Item, kStarJade, 7}), 35);       // sold by the piece, too, not only by the fifty
  EXPECT_EQ(ItemPrices::of({Kind::Item, kTornPage, 11}), 2 * 28);  // sold by the ten alone
  EXPECT_FALSE(ItemPrices::areSold({{Kind::Item, kStarJade, 7}, {Kind::HeroFragment, 16, 1}}));

  const int held = bag_.getItemNumByType(kArtManual);
  const auto missing = ItemPrices::missingOf({{Kind::Item, kArtManual, held}, {Kind::Item, kArtManual, held + 3}});
  ASSERT_EQ(missing.size(), 1);
  EXPECT_EQ(missing[0].num, 3);
}

}  // namespace
