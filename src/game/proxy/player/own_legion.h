// Whether a legion is the player's own, by its name: what is told of cities, points and fights has no more. Who has none
// shares nothing with places that nobody holds.
#pragma once
#include "game/proxy/player/role_proxy.h"

inline bool isOwnLegion(const std::string& name) { return !name.empty() && name == proxy<RoleProxy>().getLegionName(); }
