#include "game/world_layout.h"

#include <gtest/gtest.h>

#include "framework/config_data_manager.h"
#include "game/world_tile.h"

namespace {

TEST(WorldLayout, repeatsThePatternOfTheGround) {
  auto inPattern = [](int pattern, int tile) {
    const Row row = ConfigDataManager::find(ConfigData::MapSampleConfig, pattern * 10000 + tile);
    const int kind = row.num("restype");
    const bool isResource = kind <= 5;
    return isResource ? WorldLayout::Res{kind, row.num("level")} : WorldLayout::Res{};
  };
  const struct {
    int x, y, pattern, tile;
  } cases[] = {{150, 150, 12, 0},    {149, 300, 11, 2450}, {449, 449, 12, 2499}, {450, 300, 11, 0},
               {123, 456, 11, 1156}, {599, 599, 11, 2499}, {-1, -1, 11, 2499}};
  for (const auto& [x, y, pattern, tile] : cases)
    EXPECT_EQ(WorldLayout::getTileByPos(x, y), inPattern(pattern, tile)) << x;

  int points = 0, richPoints = 0;
  for (int x = 0; x < 50; ++x) {
    for (int y = 0; y < 50; ++y) {
      const bool isPoint(WorldLayout::getTileByPos(x, y));
      const WorldLayout::Res inTheMiddle = WorldLayout::getTileByPos(200 + x, 200 + y);
      const bool isRich = inTheMiddle && inTheMiddle.level >= 7;
      points += isPoint;
      richPoints += isRich;
    }
  }
  EXPECT_EQ(points, 500);
  EXPECT_EQ(richPoints, 500);
}

TEST(WorldLayout, keepsGroundForTownsAndCities) {
  EXPECT_TRUE(WorldLayout::isLockPos(48, 48) && WorldLayout::isLockPos(50, 50));
  EXPECT_FALSE(WorldLayout::isLockPos(51, 49));

  for (Row site : ConfigDataManager::table(ConfigData::MiniMapShowConfig))
    EXPECT_TRUE(WorldLayout::isLockPos(site.num("dataX"), site.num("dataY"))) << site.place();
  for (Row place : ConfigDataManager::table(ConfigData::EmperorWarConfig))
    EXPECT_TRUE(WorldLayout::isLockPos(place.num("dataX"), place.num("dataY"))) << place.place();

  EXPECT_FALSE(WorldLayout::isFree(149, 149));
  EXPECT_FALSE(WorldLayout::isFree(-1, 5));
}

TEST(WorldLayout, lordCitiesStandInTheirSafeAreas) {
  EXPECT_EQ(WorldLayout::getLordCityId(148, 150), 1);
  EXPECT_EQ(WorldLayout::getLordCityId(147, 150), 0);

  constexpr int middle = 5;  // of the nine pieces of a safe area's frame
  for (Row city : ConfigDataManager::table(ConfigData::CityBattleConfig)) {
    const WorldTile at = city.cells<WorldTile>("cityCoordinate")[0];
    EXPECT_EQ(WorldLayout::getLordCityIdByPos(at.x, at.y), city.num("ID"));
    EXPECT_EQ(WorldLayout::getSafeNodeType(at.x, at.y), middle);
  }

  // The safe area of the city at (149, 149) reaches from 100 to 199 both ways.
  EXPECT_EQ(WorldLayout::getSafeNodeType(100, 100), 1);
  EXPECT_EQ(WorldLayout::getSafeNodeType(199, 100), 3);
  EXPECT_EQ(WorldLayout::getSafeNodeType(100, 120), 4);
  EXPECT_EQ(WorldLayout::getSafeNodeType(199, 199), 9);
  EXPECT_EQ(WorldLayout::getSafeNodeType(200, 199), 0);
}

}  // namespace
