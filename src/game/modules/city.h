// The modules of the home city.
#pragma once
#include "game/module_name.h"

struct BuildingPos;

namespace Modules {
inline constexpr ModuleName<BuildingPos> BarrackModule{"BarrackModule"};
inline constexpr ModuleName<> BigStationModule{"BigStationModule"};  // the parade ground of high-grade soldiers
inline constexpr ModuleName<> MainSceneModule{"MainSceneModule"};    // the home city itself
inline constexpr ModuleName<> MilitaryModule{"MilitaryModule"};      // the military institute
inline constexpr ModuleName<> RoleInfoModule{"RoleInfoModule"};  // the bar over the city with the player's resources
inline constexpr ModuleName<BuildingPos> ScienceMuseumModule{"ScienceMuseumModule"};
inline constexpr ModuleName<> ToolbarModule{"ToolbarModule"};  // the bar with the buttons, over the world map, too
inline constexpr ModuleName<> WarehouseModule{"WarehouseModule"};
}  // namespace Modules
