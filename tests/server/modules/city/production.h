// What the rules of the buildings share.
#pragma once
#include <span>

#include "server/player.h"

// How many seconds an upgrade from this level takes, and an order.
int upgradeTime(const Player& player, int type, int level);
int64_t orderTime(const Player& player, const CityBuilding& building, const CityBuilding::Order& order);

// Takes time off an upgrade or an order, for the gold or the items that the request offers. `items` can be used for it,
// in the order in which requests number them; the last `freeSeconds` cost no gold. Returns 0 or a refusal.
int speedUp(Player& player, int64_t& end, const Json& request, std::span<const int> items, int64_t freeSeconds = 0);
