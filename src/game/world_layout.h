// What lies on the world map by itself: the same for every player, known without asking the server. A pattern of 50 by
// 50 tiles for each kind of ground repeats over the whole world; towns and cities have ground of their own.
#pragma once
#include <vector>

#include "framework/table.h"

class WorldLayout {
 public:
  static constexpr int size = 600;  // tiles a side
  static constexpr bool isInside(int x, int y) { return x >= 0 && y >= 0 && x < size && y < size; }

  // A resource point, or none. Also beyond the world's edge, as the pattern goes on.
  struct Res {
    int restype = 0, level = 0;  // restype 1 to 5; 0: empty ground
    int resPointId() const { return restype * 1000 + level; }
    Row config() const;  // the row of ResourcePointConfig with this id
    explicit operator bool() const { return restype != 0; }
    bool operator==(const Res&) const = default;
  };
  static Res getTileByPos(int x, int y);
  static bool isLockPos(int x, int y);  // the tile is kept for a town or a city
  // Whether a player's city may stand there: inside the world, on empty ground that isn't kept.
  static bool isFree(int x, int y);

  // Lord cities, by their id in CityBattleConfig; 0: none. In the safe area around each, the legion that holds it has
  // advantages.
  static int getLordCityId(int x, int y);       // the one that stands on the tile
  static int getLordCityIdByPos(int x, int y);  // the one whose safe area holds the tile

  // Which piece of a safe area's frame the tile shows: 1 to 9, row by row from the lowest corner; 0 outside.
  static int getSafeNodeType(int x, int y);
};
