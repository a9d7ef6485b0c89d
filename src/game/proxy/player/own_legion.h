// Whether a legion is the player's own. Names are compared, since cities, points and fights tell nothing else of it. A
// player without a legion doesn't own the places that nobody holds.
#pragma once
#include "game/proxy/player/role_proxy.h"

namespace AppEvent {
inline constexpr Event<> PROXY_LEGION_NAMED;  // it has a new name, or the player is in another one
}  // namespace AppEvent

inline bool isOwnLegion(const std::string& name) { return !name.empty() && name == proxy<RoleProxy>().getLegionName(); }
