// The stand-in server's players: each could have come by play to what his file gives him.
#include "framework/config_data_manager.h"
#include "game/building_config.h"
#include "game/stand_in/stand_in_test.h"

namespace {

using Power = PlayerPowerDefine;

class AccountsTest : public StandInTest, public testing::WithParamInterface<const char*> {
 protected:
  AccountsTest() : StandInTest(GetParam()) {}
};
INSTANTIATE_TEST_SUITE_P(, AccountsTest, testing::Values("beginner", "settler", "player", "veteran"));

TEST_P(AccountsTest, fieldsAreBuiltOnlyOnOpenSlots) {
  const int residenceLevel = player_.highestLevel(BuildingTypeConfig::COMMAND);
  for (const CityBuilding& building : player_.buildings) {
    if (!BuildingConfig::isField(building.type)) continue;
    Row slot = ConfigDataManager::find(ConfigData::BuildBlankConfig, building.index);
    EXPECT_LE(slot.num("openlv"), residenceLevel) << building.type;
  }
}

TEST_P(AccountsTest, prestigeFitsItsLevel) {
  const int prestigeLevel = int(player_.attr(Power::POWER_prestigeLevel));
  Row level = ConfigDataManager::find(ConfigData::PrestigeLvConfig, {{"prestigelv", prestigeLevel}});
  EXPECT_GE(player_.attr(Power::POWER_prestige), level.num("needmin"));
  EXPECT_LE(player_.attr(Power::POWER_prestige), level.num("needmax"));
}

}  // namespace
