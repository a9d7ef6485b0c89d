#include "game/building_config.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "game/item_config.h"
#include "game/player_power_define.h"

namespace {

using testing::ElementsAre;

TEST(BuildingConfig, everyLevelFollowsTheOneBefore) {
  for (int type : {1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11}) {
    Row before = BuildingConfig::level(type, 0);
    int level = 1;
    for (Row row; (row = BuildingConfig::level(type, level)); before = row, ++level) {
      EXPECT_EQ(row.text("name"), before.text("name"));
      if (row.text("need") == "[]") continue;  // the highest
      EXPECT_GE(row.num("time"), before.num("time")) << type << ' ' << level;
      EXPECT_GE(row.num("gold"), before.num("gold")) << type << ' ' << level;
      for (size_t i = 0; i < row.cells<AttrCell>("need").size(); ++i) {
        EXPECT_GE(row.cells<AttrCell>("need")[i].value, before.cells<AttrCell>("need")[i].value)
            << type << ' ' << level;
      }
    }
    EXPECT_GT(level, 12) << type;
    EXPECT_EQ(before.text("need"), "[]") << type;
  }
}

TEST(BuildingConfig, needsNameLevelsFirst) {
  EXPECT_THAT(BuildingConfig::needs(BuildingConfig::level(BuildingTypeConfig::SCIENCE, 0)),
              ElementsAre(RewardItem{GamePowerConfig::Command, 1, 1}, RewardItem{407, 202, 11},
                          RewardItem{407, 204, 11}, RewardItem{407, 203, 11}));
  EXPECT_THAT(BuildingConfig::needs({}), ElementsAre());
}

TEST(BuildingConfig, placesOpenWithTheCommandBuilding) {
  EXPECT_EQ(BuildingConfig::inCity().size(), 19u);
  EXPECT_EQ(BuildingConfig::place(BuildingTypeConfig::BARRACK, 3).num("condition"), 22);
  EXPECT_FALSE(BuildingConfig::place(BuildingTypeConfig::BARRACK, 4));
  auto open = [](int command) {
    std::vector<int> slots;
    for (Row slot : BuildingConfig::slots(command)) slots.push_back(slot.num("ID"));
    return slots;
  };
  EXPECT_THAT(open(2), ElementsAre(8, 9, 10, 11, 12, 13));
  EXPECT_THAT(open(3), ElementsAre(1, 8, 9, 10, 11, 12, 13));
}

TEST(BuildingConfig, producersKnowTheirTables) {
  EXPECT_EQ(BuildingConfig::products(BuildingTypeConfig::BARRACK).find(101).text("name"), "刀兵");
  EXPECT_EQ(BuildingConfig::products(BuildingTypeConfig::WAREHOUSE).size(), 0u);
  EXPECT_EQ(BuildingConfig::speedAttribute(BuildingTypeConfig::SCIENCE), PlayerPowerDefine::NOR_POWER_scirespeedrate);
  EXPECT_EQ(BuildingConfig::speedAttribute(22), 0);
  int minutes = 0;
  for (int item : BuildingConfig::upgradeSpeedItems) {
    EXPECT_GT(itemEffect(item), minutes) << item;
    minutes = itemEffect(item);
  }
}

}  // namespace
