#include "game/world_layout.h"
#include "game/world_tile.h"

#include <gtest/gtest.h>

#include "framework/config_data_manager.h"

namespace {

TEST(WorldLayout, repeatsThePatternOfTheGround) {
  auto sample = [](int group, int index) {
    Row row = ConfigDataManager::find(ConfigData::MapSampleConfig, group * 10000 + index);
    int kind = row.num("restype");
    return kind > 5 ? WorldLayout::Res{} : WorldLayout::Res{kind, row.num("level")};
  };
  const struct {
    int x, y, group, index;
  } cases[] = {{150, 150, 12, 0},    {149, 300, 11, 2450}, {449, 449, 12, 2499}, {450, 300, 11, 0},
               {123, 456, 11, 1156}, {599, 599, 11, 2499}, {-1, -1, 11, 2499}};
  for (const auto& c : cases) EXPECT_EQ(WorldLayout::getTileByPos(c.x, c.y), sample(c.group, c.index)) << c.x;

  int points = 0, inTheMiddle = 0;
  for (int x = 0; x < 50; ++x) {
    for (int y = 0; y < 50; ++y) {
      points += bool(WorldLayout::getTileByPos(x, y));
      WorldLayout::Res rich = WorldLayout::getTileByPos(200 + x, 200 + y);
      inTheMiddle += rich && rich.level >= 7;
    }
  }
  EXPECT_EQ(points, 500);
  EXPECT_EQ(inTheMiddle, 500);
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
  for (Row city : ConfigDataManager::table(ConfigData::CityBattleConfig)) {
    WorldTile at = city.cells<WorldTile>("cityCoordinate")[0];
    EXPECT_EQ(WorldLayout::getLordCityIdByPos(at.x, at.y), city.num("ID"));
    EXPECT_EQ(WorldLayout::getSafeNodeType(at.x, at.y), 5);
  }
  // Two areas of 50 by 50 each way around the city at (149, 149).
  EXPECT_EQ(WorldLayout::getSafeNodeType(100, 100), 1);
  EXPECT_EQ(WorldLayout::getSafeNodeType(199, 100), 3);
  EXPECT_EQ(WorldLayout::getSafeNodeType(100, 120), 4);
  EXPECT_EQ(WorldLayout::getSafeNodeType(199, 199), 9);
  EXPECT_EQ(WorldLayout::getSafeNodeType(200, 199), 0);
}

}  // namespace
