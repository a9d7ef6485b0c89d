#pragma once
#include "server/player.h"

int64_t orderTime(const Player& player, const CityBuilding& building, const CityBuilding::Order& order);  // seconds
