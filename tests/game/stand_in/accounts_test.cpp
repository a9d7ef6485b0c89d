// The stand-in server's players: each could have come by play to what his file gives him.
#include "framework/config_data_manager.h"
#include "game/building_config.h"
#include "game/stand_in/world_play.h"

namespace {

using Power = PlayerPowerDefine;

class AccountsTest : public WorldPlay, public testing::WithParamInterface<const char*> {
 protected:
  AccountsTest() : WorldPlay(GetParam()) {}
};
INSTANTIATE_TEST_SUITE_P(, AccountsTest, testing::Values("beginner", "settler", "player", "veteran"));

TEST_P(AccountsTest, hasBuiltWhereHeMay) {
  for (const CityBuilding& building : player.buildings)
    if (BuildingConfig::isField(building.type)) {
      Row lot = ConfigDataManager::find(ConfigData::BuildBlankConfig, building.index);
      EXPECT_LE(lot.num("openlv"), player.highest(BuildingTypeConfig::COMMAND)) << building.type;
    }
}
TEST_P(AccountsTest, hasThePrestigeOfItsLevel) {
  Row level = ConfigDataManager::find(ConfigData::PrestigeLvConfig,
                                      {{"prestigelv", int(player.attr(Power::POWER_prestigeLevel))}});
  EXPECT_GE(player.attr(Power::POWER_prestige), level.num("needmin"));
  EXPECT_LE(player.attr(Power::POWER_prestige), level.num("needmax"));
}

}  // namespace
