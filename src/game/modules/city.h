// The modules of the home city.
#pragma once
#include "game/module_name.h"

struct BuildingPos;

namespace Modules {
inline constexpr ModuleName<BuildingPos> BarrackModule{"BarrackModule"};
inline constexpr ModuleName<> BigStationModule{"BigStationModule"};  // the parade ground of high-grade soldiers
inline constexpr ModuleName<> MainSceneModule{"MainSceneModule"};
inline constexpr ModuleName<> MilitaryModule{"MilitaryModule"};  // the military institute
inline constexpr ModuleName<> RoleInfoModule{"RoleInfoModule"};
inline constexpr ModuleName<BuildingPos> ScienceMuseumModule{"ScienceMuseumModule"};
inline constexpr ModuleName<> ToolbarModule{"ToolbarModule"};
inline constexpr ModuleName<> WarehouseModule{"WarehouseModule"};
}  // namespace Modules
