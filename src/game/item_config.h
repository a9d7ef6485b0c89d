// What the table of items says beyond its plain columns.
#pragma once

struct ItemBagTypeConfig {
  static constexpr int COMMON_BAG = 1;
  static constexpr int TREA_MASTRIAL_BAG = 2;    // materials for the heroes' treasures
  static constexpr int PARTS_MASTERIAL_BAG = 3;  // materials for ordnance parts
};

// `type` of items whose use the code tells apart.
struct ItemType {
  static constexpr int CHALLENGE = 27;  // sends another player a challenge
  static constexpr int FIND_CITY = 29;  // tells where another player's city lies
  static constexpr int MOVE_CITY = 30;
  static constexpr int FIND_TEAMS = 32;  // tells that, too, and what his teams do
  static constexpr int BROADCAST = 36;
  static constexpr int CONTRIBUTION = 38;  // the player contributes it to the legion
  static constexpr int PIECE = 41;         // to be put together with others
  static constexpr int RED_PACKET = 42;
};

// The first number of an item's effect: the minutes that a speed-up takes off, the recipe that composes a piece, the red
// packet that it hands out, what it contributes to the legion.
int itemEffect(int itemTypeId);
