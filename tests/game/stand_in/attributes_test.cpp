// A player who began as a beginner can raise every attribute of the role that the client shows or counts with.
#include <filesystem>
#include <fstream>
#include <regex>

#include "game/battle_type.h"
#include "game/building_config.h"
#include "game/stand_in/stand_in_test.h"
#include "server/fight.h"
#include "support/folders.h"

namespace fs = std::filesystem;

namespace {

using Kind = GamePowerConfig;
using Power = PlayerPowerDefine;
using Types = BuildingTypeConfig;

class AttributesTest : public StandInTest {
 protected:
  AttributesTest() : StandInTest("settler") {}

  void build(int type) {
    for (CityBuilding& building : player_.buildings)
      if (building.type == type) return player_.levelUp(building);
    player_.levelUp(player_.buildings.emplace_back(CityBuilding{type, type}));
  }
  // The best men that can be had, at each post that is open.
  Json team() {
    player_.find(Types::COMMAND, 1)->level = 40;
    player_.add({Kind::Soldier, 109, 100'000});
    player_.add(Power::POWER_food, 1'000'000'000);
    return fullTeam(109, 1000);
  }
  void attack(WorldTile at) {
    EXPECT_EQ(ask(80001, {{"team", team()}, {"x", at.x}, {"y", at.y}, {"force", 1}})["rs"], 0);
    passTime(3600);
  }
  WorldTile nearest(int type) {
    const Json found =
        ask(80015, {{"x", player_.info["worldTileX"]}, {"y", player_.info["worldTileY"]}, {"opt", 0}})["checkInfos"];
    for (const Json& at : found)
      if (at["type"] == type) return {at["x"], at["y"]};
    return {};
  }
};

// The attributes that the client's own files name.
std::map<std::string, int> readByTheClient() {
  auto textOf = [](const fs::path& file) {
    std::ifstream in(file);
    return std::string(std::istreambuf_iterator<char>(in), {});
  };
  const std::string list = textOf(inSource("src/game/player_power_define.h"));
  const std::regex defined("int (\\w+) = (\\d+);");
  const std::regex word("POWER_\\w+|NOR_POWER_\\w+");
  std::set<std::string> used;
  for (const char* folder : {"src/game", "src/component", "src/modules"}) {
    for (const auto& file : fs::recursive_directory_iterator(inSource(folder))) {
      if (file.path().extension() != ".cpp") continue;
      const std::string text = textOf(file.path());
      for (std::sregex_iterator one(text.begin(), text.end(), word), end; one != end; ++one) used.insert(one->str());
    }
  }
  std::map<std::string, int> all;
  constexpr int firstOfTheRole = 51, lastOfTheRole = 999;  // soldiers have the numbers before, items those behind
  for (std::sregex_iterator one(list.begin(), list.end(), defined), end; one != end; ++one) {
    if (int id = std::stoi((*one)[2]); used.contains((*one)[1]) && id >= firstOfTheRole && id <= lastOfTheRole)
      all[(*one)[1]] = id;
  }
  return all;
}

TEST_F(AttributesTest, canAllBeRaised) {
  enum { CITY, POINT };
  auto use = [this](int item) {
    player_.add({Kind::Item, item, 1});
    ask(90001, {{"typeId", item}, {"num", 1}});
  };
  auto learn = [this](std::initializer_list<int> sciences) {
    for (int one : sciences) player_.learn(one);
  };
  const struct {
    std::vector<int> attributes;
    std::function<void()> raise;
  } ways[] = {
      {{Power::POWER_boom, Power::POWER_boomUpLimit, Power::POWER_exp}, [&] { build(Types::COMMAND); }},
      {{Power::POWER_boomLevel, Power::POWER_command},
       [&] {
         player_.add(Power::POWER_boomUpLimit, 5000);
         player_.add(Power::POWER_boom, 5000);
       }},
      {{Power::POWER_tael_Yield, Power::POWER_iron_Yield, Power::POWER_wood_Yield, Power::POWER_stones_Yield,
        Power::POWER_food_Yield, Power::POWER_tael, Power::POWER_iron, Power::POWER_wood, Power::POWER_stones,
        Power::POWER_food},
       [&] {
         for (int field = Types::MINT; field < Types::MINT + 5; ++field) build(field);
         player_.sumUp();
         passTime(3600);
       }},
      {{Power::POWER_tael_Capacity, Power::POWER_iron_Capacity, Power::POWER_wood_Capacity,
        Power::POWER_stones_Capacity, Power::POWER_food_Capacity, Power::POWER_warehouse_Yield},
       [&] { build(Types::WAREHOUSE); }},
      {{Power::NOR_POWER_taelyield, Power::NOR_POWER_ironyield, Power::NOR_POWER_woodyield,
        Power::NOR_POWER_stonesyield, Power::NOR_POWER_foodyield, Power::NOR_POWER_buildspeedrate,
        Power::NOR_POWER_speedRate},
       [&] { learn({1, 4, 7, 10, 13, 14, 17}); }},
      {{Power::NOR_POWER_cityspeedrate}, [&] { use(3191); }},
      {{Power::POWER_buildingBuff}, [&] { use(3507); }},
      {{Power::POWER_notFightState}, [&] { use(3121); }},
      {{Power::POWER_highestCapacity}, [&] { team(); }},
      {{Power::POWER_level, Power::POWER_militaryRank, Power::POWER_exploitsAdd, Power::POWER_support,
        Power::POWER_supportLimit},
       [&] {
         player_.add({Kind::Resource, Power::POWER_exp, 500'000});
         player_.add(Power::POWER_tael, 1'000'000);
         ask(20001);
         ask(20001);
       }},
      {{Power::POWER_prestige, Power::POWER_prestigeLevel}, [&] { ask(20005, {{"type", 4}}); }},
      {{Power::POWER_commandLevel},
       [&] {
         player_.add({Kind::Item, 4013, 1});
         ask(20004);
       }},
      {{Power::POWER_vipLevel, Power::POWER_vipExp, Power::POWER_today_charge, Power::POWER_gold},
       [&] { ask(240000, {{"cdkey", "pay648"}}); }},
      {{Power::POWER_buildsize, Power::POWER_all_spend_coin}, [&] { ask(280011); }},
      {{Power::POWER_EQUIPCOUNT}, [&] { ask(130007); }},
      {{Power::POWER_energy, Power::POWER_crusadeEnergy},
       [&] {
         ask(20011);
         ask(20018);
       }},
      {{Power::POWER_honour}, [&] { attack(nearest(CITY)); }},
      {{Power::POWER_ResLevel, Power::POWER_exploits}, [&] { attack(nearest(POINT)); }},
      {{Power::POWER_active},
       [&] {
         player_.didTimes(Player::DRAW, 10);
         player_.didTimes(Player::BUILD, 10);
       }},
      {{Power::POWER_arenaGrade},
       [&] {
         const Json saved{{"type", 3}, {"members", team()}};
         ask(70001, {{"info", saved}});
         ask(200001, {{"rank", 1}});
         ask(50000, {{"type", int(BattleType::arena)}});
         ask(50001, {{"id", world_.shared.of<KeptFights>().rbegin()->first}});
       }},
      {{Power::POWER_jiuling},
       [&] {
         player_.add({Kind::Resource, Power::POWER_gold, 100'000});
         for (int i = 0; i < 9; ++i) ask(450005);
       }},
      {{Power::POWER_LegionId, Power::POWER_legionLevel, Power::POWER_contribute},
       [&] {
         const Json open = ask(220105)["recommendInfos"];
         for (const Json& legion : open) ask(220102, {{"id", legion["id"]}, {"type", 1}});
         ask(220008, {{"power", int(Power::POWER_tael)}});
       }},
  };
  // The client counts with these attributes, but no text of this world promises any.
  std::set<int> known{Power::POWER_buildingOnce, Power::POWER_buildLevelUpDiscount,
                      Power::NOR_POWER_technologyResSpeedAdd, Power::POWER_519};
  ask(LOGIN_SNAPSHOT);
  for (int full : {Power::POWER_tael, Power::POWER_iron, Power::POWER_wood, Power::POWER_stones, Power::POWER_food})
    player_.add(full, -player_.attr(full));
  for (const auto& [attributes, raise] : ways) {
    std::map<int, int64_t> before;
    for (int one : attributes) before[one] = player_.attr(one);
    raise();
    ask(190000);  // any message settles what follows
    for (int one : attributes) EXPECT_GT(player_.attr(one), before[one]) << one;
    known.insert(attributes.begin(), attributes.end());
  }
  const auto read = readByTheClient();
  EXPECT_GT(read.size(), 50);
  for (const auto& [name, id] : read) EXPECT_TRUE(known.contains(id)) << "who raises " << name << '?';
}

}  // namespace
