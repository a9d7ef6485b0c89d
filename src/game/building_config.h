// What the tables say of the city's buildings. A building stands on one of 20 fixed places (BuildOpenConfig) or of 42
// field slots (BuildBlankConfig), and is known by its type and the number of that place or slot.
#pragma once
#include <array>
#include <string_view>
#include <vector>

#include "framework/table.h"
#include "game/game_power_config.h"

struct BuildingTypeConfig {
  static constexpr int EMPTY = 0;    // a field slot without a building
  static constexpr int COMMAND = 1;  // the residence: its level opens most other things
  static constexpr int MINT = 2;
  static constexpr int WAREHOUSE = 7;
  static constexpr int SCIENCE = 8;
  static constexpr int BARRACK = 9;
  static constexpr int REFORM = 10;  // the drill ground, which makes better soldiers of others
  static constexpr int MAKE = 11;    // the workshop, which makes items
  static constexpr int ORDNANCE = 14;
  static constexpr int CONSIGLIERE = 15;
  static constexpr int ARENA = 16;
  static constexpr int LEGIONHALL = 17;
};

struct BuildingDefine {
  static constexpr int MIN_BUILD_SIZE = 2;  // build queues that every player has
  static constexpr int MIN_WAITQUEUE = 2;   // orders that a building holds, the running one included
  // A cancelled upgrade or order returns this many percent of its price.
  static constexpr int CANCEL_LEVEL_RETURN = 80;
  static constexpr int SODIER_CREATE_MAX_NUM = 10'000;  // soldiers that one order may train
  // The gold that a player with this many build queues pays for one more.
  static constexpr int queuePrice(int owned) { return 98 * (owned - MIN_BUILD_SIZE + 1); }
};

// What a building is known by.
struct BuildingPos {
  int buildingType = 0, index = 0;
  FIELDS(buildingType, index)
  auto operator<=>(const BuildingPos&) const = default;
};

// [attribute, value] and [building type, level], as cells write them.
struct AttrCell {
  int id = 0;
  int64_t value = 0;
  FIELDS(id, value)
};
struct BuildingLevelCell {
  int type = 0, level = 0;
  FIELDS(type, level)
};

class BuildingConfig {
 public:
  static std::string name(int type);  // the type's number when the tables lack it
  // Whether it stands outside the walls: an empty slot, or one of the buildings that yield resources (types 2 to 6).
  static constexpr bool isField(int type) { return type == BuildingTypeConfig::EMPTY || (type >= 2 && type <= 6); }

  // A building at a level, and what the step to the next one costs and needs. There is no row above the highest level.
  static Row level(int type, int level);
  // The levels of other buildings and the resources that the step needs, as things to show.
  static std::vector<RewardItem> needs(Row level);

  static std::vector<Row> inCity();                   // the places inside the walls
  static Row place(BuildingPos pos);                  // the place of one building inside the walls
  static std::vector<Row> slots(int residenceLevel);  // the field slots that are open at this level
  static const std::vector<int>& typesFor(int slot);  // of the buildings that may stand on a field slot

  // A building that produces:
  static const Table& products(int type);  // what it can make; empty if it makes nothing
  static int speedAttribute(int type);     // the attribute of the role that speeds it up, or 0

  // Speed-up items for building, from 5 minutes to a day. A request names them by their place in this list, beginning
  // with 2, since 1 stands for gold.
  static constexpr std::array upgradeSpeedItems{3134, 3135, 3136, 3131, 3137, 3132, 3133};
  static const std::vector<int>& productSpeedItems(int type);
};
