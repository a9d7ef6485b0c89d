// The modules of the legion.
#pragma once
#include "game/module_name.h"

namespace Modules {
inline constexpr ModuleName<> LegionAdviceModule{"LegionAdviceModule"};
inline constexpr ModuleName<> LegionApplyModule{"LegionApplyModule"};
inline constexpr ModuleName<> LegionCombatCenterModule{"LegionCombatCenterModule"};
inline constexpr ModuleName<> LegionGiftModule{"LegionGiftModule"};
inline constexpr ModuleName<> LegionHallModule{"LegionHallModule"};
inline constexpr ModuleName<> LegionHelpModule{"LegionHelpModule"};
inline constexpr ModuleName<> LegionModule{"LegionModule"};
inline constexpr ModuleName<> LegionSceneModule{"LegionSceneModule"};
inline constexpr ModuleName<> LegionScienceTechModule{"LegionScienceTechModule"};
inline constexpr ModuleName<> LegionShopModule{"LegionShopModule"};
inline constexpr ModuleName<> LegionTaskModule{"LegionTaskModule"};
inline constexpr ModuleName<> LegionWelfareModule{"LegionWelfareModule"};
}  // namespace Modules
