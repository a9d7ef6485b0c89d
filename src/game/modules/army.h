// The modules of the army.
#pragma once
#include "game/module_name.h"

struct TaskTeamInfo;
struct TeamOpen;
struct WorldTile;

namespace Modules {
inline constexpr ModuleName<TaskTeamInfo> CheckTeamModule{"CheckTeamModule"};  // one team away from home
inline constexpr ModuleName<WorldTile> StationModule{"StationModule"};         // sends a team to a legion member's city
inline constexpr ModuleName<TeamOpen> TeamModule{"TeamModule"};
}  // namespace Modules
