// What the rules of the buildings share.
#pragma once
#include <span>

#include "server/player.h"

// What clients ask about buildings. city_timers.cpp answers other requests by asking these.
struct BuildingRequest {
  enum Command {
    UPGRADE = 280001,           // or build
    CONFIRM_UPGRADES = 280002,  // asks whether they have ended
    CANCEL_UPGRADE = 280003,
    SPEED_UP_UPGRADE = 280004,
    DEMOLISH = 280005,
    PRODUCE = 280006,
    CONFIRM_ORDER = 280007,  // asks whether it is done
    CANCEL_ORDER = 280008,
    SPEED_UP_ORDER = 280009,
    BUY_BUILD_QUEUE = 280011,
    BUY_AUTO_BUILD = 280012,  // time for it
    SWITCH_AUTO_BUILD = 280013,
    CONFIRM_AUTO_BUILD = 280014,  // asks whether its time is over
    ASK_FOR_RESOURCES = 280015,   // also the client's sign of life
  };
};

// How many seconds an upgrade from this level takes, and an order.
int upgradeTime(const Player& player, int type, int level);
int64_t orderTime(const Player& player, const CityBuilding& building, const CityBuilding::Order& order);

// Takes time off an upgrade or an order, for the gold or the items that the request offers. `items` can be used for it,
// in the order in which requests number them; the last `freeSeconds` cost no gold. Returns 0 or a refusal.
int speedUp(Player& player, int64_t& end, const Json& request, std::span<const int> items, int64_t freeSeconds = 0);
