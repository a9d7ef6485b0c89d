// What the player is told about an enemy's strength, and how it goes when he trusts in it.
#include "framework/config_data_manager.h"
#include "game/battle_type.h"
#include "game/building_config.h"
#include "game/stand_in/stand_in_test.h"

namespace {

using Power = PlayerPowerDefine;

class OddsTest : public StandInTest {
 protected:
  OddsTest() : StandInTest("settler") {}

  // The team that the button 最强战力 makes of these arms: equally many men at each post, just enough for the power.
  Army teamWorth(int64_t power, int grade, const std::vector<int>& arms, int posts) {
    Json slots = Json::array();
    double powerOfOneAtEach = 0;
    for (int post = 1; post <= posts; ++post) {
      const int soldier = 100 * arms[size_t(post - 1) % arms.size()] + grade;
      slots.push_back({{"post", post}, {"typeid", soldier}, {"num", 1}});

      Army thousand;  // of a player without anybody who would make them stronger
      thousand.troops.push_back({post, soldier, 1000});
      powerOfOneAtEach += double(powerOf(thousand)) / 1000;
    }

    const auto men = int64_t(std::ceil(double(power) / powerOfOneAtEach));
    for (Json& slot : slots) slot["num"] = men;
    setAttribute(Power::POWER_command, men);
    return armyAsListed(player_, slots);
  }
};

TEST_F(OddsTest, aTeamOfTheRecommendedPowerWinsEightTimesInTen) {
  const std::vector<int> mixesOfArms[] = {{1}, {2}, {3}, {4}, {1, 2}, {1, 3}, {2, 3}, {3, 4}, {2, 4}, {1, 2, 3, 4}};
  player_.find(BuildingTypeConfig::COMMAND, 1)->level = 40;

  for (TableName table : {ConfigData::EventConfig, ConfigData::AdventureEventConfig, ConfigData::PanditMonsterConfig,
                          ConfigData::LegionEventConfig}) {
    for (Row place : ConfigDataManager::table(table)) {
      Row group = ConfigDataManager::find(ConfigData::MonsterGroupConfig, place.num("monstergroup"));
      const Army enemies = monsters(group.num("ID"));
      Row firstEnemy = ConfigDataManager::find(ConfigData::MonsterConfig, enemies.troops[0].typeId);
      const int grade = std::clamp(firstEnemy.num("model") % 100, 1, 9);  // the player's men are of the same

      for (int posts : {2, 3, 6}) {
        int won = 0;
        for (const std::vector<int>& arms : mixesOfArms) {
          const Army team = teamWorth(group.num("force"), grade, arms, posts);
          won += fight({.type = BattleType::level, .left = team, .right = enemies}).won;
        }
        EXPECT_GE(won, 8) << std::string(table) << ' ' << place.num("ID") << " with " << posts << " posts";
      }
    }
  }
}

}  // namespace
