// Whether a legion is the player's own. Names are compared, since cities, points and fights tell nothing else of it. A
// player without a legion doesn't own the places that nobody holds.
#pragma once
#include "game/proxy/player/role_proxy.h"

inline bool isOwnLegion(const std::string& name) { return !name.empty() && name == proxy<RoleProxy>().getLegionName(); }
