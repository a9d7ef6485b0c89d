#include "game/building_config.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "game/item_config.h"
#include "game/player_power_define.h"

namespace {

using testing::ElementsAre;
using Power = PlayerPowerDefine;
using Types = BuildingTypeConfig;

TEST(BuildingConfig, everyLevelFollowsTheOneBefore) {
  for (int type = Types::COMMAND; type <= Types::MAKE; ++type) {
    Row lower = BuildingConfig::level(type, 0);
    int level = 1;
    while (const Row row = BuildingConfig::level(type, level)) {
      EXPECT_EQ(row.text("name"), lower.text("name"));
      const bool isHighest = row.text("need") == "[]";
      if (!isHighest) {
        EXPECT_GE(row.num("time"), lower.num("time")) << type << ' ' << level;
        EXPECT_GE(row.num("gold"), lower.num("gold")) << type << ' ' << level;
        const auto& resources = row.cells<AttrCell>("need");
        for (size_t i = 0; i < resources.size(); ++i)
          EXPECT_GE(resources[i].value, lower.cells<AttrCell>("need")[i].value) << type << ' ' << level;
      }
      lower = row;
      ++level;
    }
    EXPECT_GT(level, 12) << type;
    EXPECT_EQ(lower.text("need"), "[]") << type;
  }
}

TEST(BuildingConfig, needsNameLevelsFirst) {
  EXPECT_THAT(BuildingConfig::needs(BuildingConfig::level(Types::SCIENCE, 0)),
              ElementsAre(RewardItem{GamePowerConfig::Command, Types::COMMAND, 1},
                          RewardItem{GamePowerConfig::Resource, Power::POWER_iron, 11},
                          RewardItem{GamePowerConfig::Resource, Power::POWER_stones, 11},
                          RewardItem{GamePowerConfig::Resource, Power::POWER_wood, 11}));
  EXPECT_THAT(BuildingConfig::needs({}), ElementsAre());
}

TEST(BuildingConfig, placesOpenWithTheResidence) {
  EXPECT_EQ(BuildingConfig::inCity().size(), 19u);
  EXPECT_EQ(BuildingConfig::place({Types::BARRACK, 3}).num("condition"), 22);
  EXPECT_FALSE(BuildingConfig::place({Types::BARRACK, 4}));

  auto openSlots = [](int residenceLevel) {
    std::vector<int> slots;
    for (Row slot : BuildingConfig::slots(residenceLevel)) slots.push_back(slot.num("ID"));
    return slots;
  };
  EXPECT_THAT(openSlots(2), ElementsAre(8, 9, 10, 11, 12, 13));
  EXPECT_THAT(openSlots(3), ElementsAre(1, 8, 9, 10, 11, 12, 13));
}

TEST(BuildingConfig, producersKnowTheirTables) {
  constexpr int infantry = 101, noBuilding = 22;
  EXPECT_EQ(BuildingConfig::products(Types::BARRACK).find(infantry).text("name"), "刀兵");
  EXPECT_EQ(BuildingConfig::products(Types::WAREHOUSE).size(), 0u);
  EXPECT_EQ(BuildingConfig::speedAttribute(Types::SCIENCE), Power::NOR_POWER_scirespeedrate);
  EXPECT_EQ(BuildingConfig::speedAttribute(noBuilding), 0);

  int lastMinutes = 0;
  for (int item : BuildingConfig::upgradeSpeedItems) {
    EXPECT_GT(itemEffect(item), lastMinutes) << item;
    lastMinutes = itemEffect(item);
  }
}

}  // namespace
