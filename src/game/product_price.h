// What the buildings take for what they produce.
#pragma once
#include <vector>

#include "framework/table.h"
#include "game/game_power_config.h"

// The price of one product, in every kind of thing that it takes. The row is of the building type's product table.
std::vector<RewardItem> productPrice(int buildingType, Row product);

std::vector<RewardItem> multiplied(std::vector<RewardItem> price, int64_t count);

// An amount that a bonus lowers: divided by 1 + percent / 100 and rounded up, so that 16 percent make 250 of 290.
int64_t reducedPrice(int64_t amount, int64_t percent);
