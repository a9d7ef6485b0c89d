// The modules of the army.
#pragma once
#include "game/module_name.h"

struct TaskTeamInfo;
struct TeamOpen;
struct WorldTile;

namespace Modules {
inline constexpr ModuleName<TaskTeamInfo> CheckTeamModule{"CheckTeamModule"};
inline constexpr ModuleName<WorldTile> StationModule{"StationModule"};
inline constexpr ModuleName<TeamOpen> TeamModule{"TeamModule"};
}  // namespace Modules
