// What the player is told about an enemy, and how it goes when he trusts in it.
#include "framework/config_data_manager.h"
#include "game/battle_type.h"
#include "game/building_config.h"
#include "game/stand_in/stand_in_test.h"
#include "server/fight.h"

namespace {

using Power = PlayerPowerDefine;

class OddsTest : public StandInTest {
 protected:
  OddsTest() : StandInTest("settler") {}

  // The team that 最强战力 makes of such arms, with as many men as the sortie's figure asks for, the better arm in front.
  Army worth(int64_t force, int grade, const std::vector<int>& arms, int posts) {
    Json slots = Json::array();
    double each = 0;
    for (int post = 1; post <= posts; ++post) {
      int kind = 100 * arms[size_t(post - 1) % arms.size()] + grade;
      slots.push_back({{"post", post}, {"typeid", kind}, {"num", 1}});
      Army all;  // a player without anybody who would make them stronger
      all.troops.push_back({post, kind, 1000});
      each += double(powerOf(all)) / 1000;
    }
    auto men = int64_t(std::ceil(double(force) / each));
    for (Json& slot : slots) slot["num"] = men;
    player_.add(Power::POWER_command, men - player_.attr(Power::POWER_command));
    return armyAsListed(player_, slots);
  }
};

TEST_F(OddsTest, whoHasTheRecommendedStrengthWinsEightTimesInTen) {
  const std::vector<int> mixes[] = {{1}, {2}, {3}, {4}, {1, 2}, {1, 3}, {2, 3}, {3, 4}, {2, 4}, {1, 2, 3, 4}};
  player_.find(BuildingTypeConfig::COMMAND, 1)->level = 40;
  auto expectOdds = [&](const std::string& place, int64_t force, const Army& foe, int type, int posts) {
    int won = 0, grade = 1;
    if (foe.troops[0].typeId >= 1000)
      grade = ConfigDataManager::find(ConfigData::MonsterConfig, foe.troops[0].typeId).num("model") % 100;
    for (const auto& arms : mixes)
      won += fight({.type = type, .left = worth(force, std::clamp(grade, 1, 9), arms, posts), .right = foe}).won;
    EXPECT_GE(won, 8) << place << " with " << posts << " posts";
  };
  for (TableName table : {ConfigData::EventConfig, ConfigData::AdventureEventConfig, ConfigData::PanditMonsterConfig,
                          ConfigData::LegionEventConfig}) {
    for (Row place : ConfigDataManager::table(table)) {
      Row group = ConfigDataManager::find(ConfigData::MonsterGroupConfig, place.num("monstergroup"));
      for (int posts : {2, 3, 6}) {
        expectOdds(std::string(table) + " " + std::to_string(place.num("ID")), group.num("force"),
                   monsters(group.num("ID")), BattleType::level, posts);
      }
    }
  }
}

}  // namespace
