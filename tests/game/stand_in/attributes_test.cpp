// A player who began as a beginner can raise every attribute of the role that the client shows or counts with.
#include <filesystem>
#include <regex>

#include "game/battle_type.h"
#include "game/building_config.h"
#include "game/proxy/army/team_proxy.h"
#include "game/proxy/world/scout_proxy.h"
#include "game/stand_in/stand_in_test.h"
#include "platform/core/files.h"
#include "support/folders.h"

namespace fs = std::filesystem;

namespace {

using Kind = GamePowerConfig;
using Power = PlayerPowerDefine;
using Types = BuildingTypeConfig;

// Rows of ItemConfig.
constexpr int kTruce = 3121, kHarvestFeast = 3191, kHiredCraftsmen = 3507;
constexpr int kCommandToken = 4013;

constexpr int kInfantryGrade9 = 109;  // the best, a row of ArmKindsConfig

class AttributesTest : public StandInTest {
 protected:
  AttributesTest() : StandInTest("settler") {}

  void buildOrRaise(int type) {
    for (CityBuilding& building : player_.buildings)
      if (building.type == type) return player_.levelUp(building);
    player_.levelUp(player_.buildings.emplace_back(CityBuilding{type, type}));
  }

  void use(int item) {
    player_.add({Kind::Item, item, 1});
    ask(ItemProxy::USE_ITEM, {{"typeId", item}, {"num", 1}});
  }

  // Opens all posts of a team, and gives the player the best soldiers for them and the food for their march.
  void prepareBestTeam() {
    player_.find(Types::COMMAND, 1)->level = 40;
    player_.add({Kind::Soldier, kInfantryGrade9, 100'000});
    player_.add(Power::POWER_food, 1'000'000'000);
  }
  static Json bestTeam() { return fullTeam(kInfantryGrade9, 1000); }

  void attackNearest(WorldSearchInfo::Type type) {
    const WorldTile at = findNearest(type);
    prepareBestTeam();
    EXPECT_EQ(ask(MarchProxy::ATTACK_OR_GATHER, {{"team", bestTeam()}, {"x", at.x}, {"y", at.y}, {"force", 1}})["rs"],
              0);
    passTime(3600);
  }
  WorldTile findNearest(WorldSearchInfo::Type type) {
    const Json found = searchAroundCity();
    for (const Json& place : found)
      if (place["type"] == type) return {place["x"], place["y"]};
    return {};
  }
};

// The attributes of the role that the client's own files name.
std::map<std::string, int> attributesReadByTheClient() {
  const std::regex attribute("POWER_\\w+|NOR_POWER_\\w+");
  std::set<std::string> used;
  for (const char* folder : {"src/game", "src/component", "src/modules"}) {
    for (const auto& file : fs::recursive_directory_iterator(inSource(folder))) {
      if (file.path().extension() != ".cpp") continue;
      const std::string text = Files::readFile(file.path());
      for (std::sregex_iterator name(text.begin(), text.end(), attribute), end; name != end; ++name)
        used.insert(name->str());
    }
  }

  const std::string list = Files::readFile(inSource("src/game/player_power_define.h"));
  const std::regex definition("int (\\w+) = (\\d+);");
  constexpr int firstOfTheRole = 51, lastOfTheRole = 999;  // lower ids are those of soldiers, higher ones of items
  std::map<std::string, int> read;
  for (std::sregex_iterator found(list.begin(), list.end(), definition), end; found != end; ++found) {
    const std::string name = (*found)[1];
    const int id = std::stoi((*found)[2]);
    if (used.contains(name) && id >= firstOfTheRole && id <= lastOfTheRole) read[name] = id;
  }
  return read;
}

TEST_F(AttributesTest, canAllBeRaised) {
  const struct {
    std::vector<int> attributes;
    std::function<void()> raise;
  } ways[] = {
      {{Power::POWER_boom, Power::POWER_boomUpLimit, Power::POWER_exp}, [&] { buildOrRaise(Types::COMMAND); }},
      {{Power::POWER_boomLevel, Power::POWER_command},
       [&] {
         player_.add(Power::POWER_boomUpLimit, 5000);
         player_.add(Power::POWER_boom, 5000);
       }},
      {{Power::POWER_tael_Yield, Power::POWER_iron_Yield, Power::POWER_wood_Yield, Power::POWER_stones_Yield,
        Power::POWER_food_Yield, Power::POWER_tael, Power::POWER_iron, Power::POWER_wood, Power::POWER_stones,
        Power::POWER_food},
       [&] {
         for (int mine = Types::MINT; mine < Types::MINT + 5; ++mine) buildOrRaise(mine);  // one for each resource
         player_.sumUp();
         passTime(3600);
       }},
      {{Power::POWER_tael_Capacity, Power::POWER_iron_Capacity, Power::POWER_wood_Capacity,
        Power::POWER_stones_Capacity, Power::POWER_food_Capacity, Power::POWER_warehouse_Yield},
       [&] { buildOrRaise(Types::WAREHOUSE); }},
      {{Power::NOR_POWER_taelyield, Power::NOR_POWER_ironyield, Power::NOR_POWER_woodyield,
        Power::NOR_POWER_stonesyield, Power::NOR_POWER_foodyield, Power::NOR_POWER_buildspeedrate,
        Power::NOR_POWER_speedRate},
       [&] {
         for (int science : {1, 4, 7, 10, 13, 14, 17}) player_.learn(science);  // rows of MuseumConfig, one for each
       }},
      {{Power::NOR_POWER_cityspeedrate}, [&] { use(kHarvestFeast); }},
      {{Power::POWER_buildingBuff}, [&] { use(kHiredCraftsmen); }},
      {{Power::POWER_notFightState}, [&] { use(kTruce); }},
      {{Power::POWER_highestCapacity}, [&] { prepareBestTeam(); }},
      {{Power::POWER_level, Power::POWER_militaryRank, Power::POWER_exploitsAdd, Power::POWER_support,
        Power::POWER_supportLimit},
       [&] {
         player_.add({Kind::Resource, Power::POWER_exp, 500'000});
         player_.add(Power::POWER_tael, 1'000'000);
         ask(PromotionProxy::RAISE_MILITARY_RANK);
         ask(PromotionProxy::RAISE_MILITARY_RANK);
       }},
      {{Power::POWER_prestige, Power::POWER_prestigeLevel},
       [&] {
         constexpr int largestGrant = 4;  // a row of PrestigeGiveConfig
         ask(PromotionProxy::TAKE_PRESTIGE, {{"type", largestGrant}});
       }},
      {{Power::POWER_commandLevel},
       [&] {
         player_.add({Kind::Item, kCommandToken, 1});
         ask(PromotionProxy::RAISE_COMMAND);
       }},
      {{Power::POWER_vipLevel, Power::POWER_vipExp, Power::POWER_today_charge, Power::POWER_gold},
       [&] { payYuan(648); }},
      {{Power::POWER_buildsize, Power::POWER_all_spend_coin}, [&] { ask(BuildingProxy::BUY_BUILD_QUEUE); }},
      {{Power::POWER_EQUIPCOUNT}, [&] { ask(EquipProxy::ENLARGE_HOUSE); }},
      {{Power::POWER_energy, Power::POWER_crusadeEnergy},
       [&] {
         ask(RoleProxy::BUY_ENERGY);
         ask(RoleProxy::BUY_CRUSADE_ENERGY);
       }},
      {{Power::POWER_honour}, [&] { attackNearest(WorldSearchInfo::CITY); }},
      {{Power::POWER_ResLevel, Power::POWER_exploits}, [&] { attackNearest(WorldSearchInfo::RESOURCE); }},
      {{Power::POWER_active},
       [&] {
         player_.didTimes(Player::DRAW, 10);
         player_.didTimes(Player::BUILD, 10);
       }},
      {{Power::POWER_arenaGrade},
       [&] {
         prepareBestTeam();
         const Json saved{{"type", int(SavedTeam::ARENA)}, {"members", bestTeam()}};
         ask(TeamProxy::SAVE_TEAM, {{"info", saved}});
         ask(ArenaProxy::CHALLENGE, {{"rank", 1}});
         ask(BattleProxy::FIGHT, {{"type", int(BattleType::arena)}});
         endLastFight();
       }},
      {{Power::POWER_jiuling},
       [&] {
         player_.add({Kind::Resource, Power::POWER_gold, 100'000});
         for (int i = 0; i < 9; ++i) ask(PubProxy::DRAW_NINE_AT_BANQUET);
       }},
      {{Power::POWER_LegionId, Power::POWER_legionLevel, Power::POWER_contribute},
       [&] {
         const Json legions = ask(LegionProxy::GET_RECOMMENDED)["recommendInfos"];
         for (const Json& legion : legions) applyToLegion(legion["id"]);
         ask(LegionDonationProxy::DONATE_TO_HALL, {{"power", int(Power::POWER_tael)}});
       }},
  };

  // The client counts with these attributes, but no text of this world promises any.
  std::set<int> known{Power::POWER_buildingOnce, Power::POWER_buildLevelUpDiscount,
                      Power::NOR_POWER_technologyResSpeedAdd, Power::POWER_519};

  // A full store couldn't take any more.
  ask(LOGIN_SNAPSHOT);
  for (int resource = Power::POWER_tael; resource <= Power::POWER_food; ++resource) setAttribute(resource, 0);

  for (const auto& [attributes, raise] : ways) {
    std::map<int, int64_t> before;
    for (int attribute : attributes) before[attribute] = player_.attr(attribute);

    raise();
    letConsequencesFollow();

    for (int attribute : attributes) EXPECT_GT(player_.attr(attribute), before[attribute]) << attribute;
    known.insert(attributes.begin(), attributes.end());
  }

  const auto read = attributesReadByTheClient();
  EXPECT_GT(read.size(), 50);
  for (const auto& [name, id] : read) EXPECT_TRUE(known.contains(id)) << "who raises " << name << '?';
}

}  // namespace
