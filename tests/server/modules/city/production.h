#pragma once
#include "server/player.h"

// Both in seconds.
int upgradeTime(const Player& player, int type, int level);
int64_t orderTime(const Player& player, const CityBuilding& building, const CityBuilding::Order& order);
