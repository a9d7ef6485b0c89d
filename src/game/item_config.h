// What the table of items says beyond its plain columns.
#pragma once

struct ItemBagTypeConfig {
  static constexpr int COMMON_BAG = 1;
  static constexpr int TREA_MASTRIAL_BAG = 2;    // materials for the heroes' treasures
  static constexpr int PARTS_MASTERIAL_BAG = 3;  // materials for ordnance parts
};

// The first number of an item's effect: the minutes that a speed-up takes off, the recipe that composes a piece, the red
// packet that it hands out, what it contributes to the legion.
int itemEffect(int itemTypeId);
