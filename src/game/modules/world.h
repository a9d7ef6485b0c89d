// The modules of the world map.
#pragma once
#include "game/module_name.h"

struct WorldTile;

namespace Modules {
inline constexpr ModuleName<> MapMilitaryModule{"MapMilitaryModule"};  // plans for the central plains, and exploits
inline constexpr ModuleName<WorldTile> MapModule{"MapModule"};         // the world map itself
inline constexpr ModuleName<> RebelsModule{"RebelsModule"};
inline constexpr ModuleName<> SeasonsModule{"SeasonsModule"};
inline constexpr ModuleName<> TellTheWorldModule{"TellTheWorldModule"};  // proclaims a victory of the player
inline constexpr ModuleName<> WorldHelpModule{"WorldHelpModule"};
}  // namespace Modules
