// What the buildings take for what they produce.
#pragma once
#include <vector>

#include "framework/table.h"
#include "game/game_power_config.h"

// The price of one product, in every kind of thing that it takes. The row is of the building type's product table.
std::vector<RewardItem> productPrice(int buildingType, Row product);
// The price of a science's next level. `percentOff` is the player's POWER_519, which counts only for some sciences.
std::vector<RewardItem> sciencePrice(Row level, int64_t percentOff);

std::vector<RewardItem> multiplied(std::vector<RewardItem> price, int64_t count);
