// The modules of the legion.
#pragma once
#include "game/module_name.h"

namespace Modules {
inline constexpr ModuleName<> LegionAdviceModule{"LegionAdviceModule"};  // the chronicle
inline constexpr ModuleName<> LegionApplyModule{"LegionApplyModule"};
inline constexpr ModuleName<> LegionCombatCenterModule{"LegionCombatCenterModule"};
inline constexpr ModuleName<> LegionGiftModule{"LegionGiftModule"};
inline constexpr ModuleName<> LegionHallModule{"LegionHallModule"};  // donations
inline constexpr ModuleName<> LegionHelpModule{"LegionHelpModule"};
inline constexpr ModuleName<> LegionModule{"LegionModule"};            // the legion's settings
inline constexpr ModuleName<> LegionSceneModule{"LegionSceneModule"};  // the legion's camp
inline constexpr ModuleName<> LegionScienceTechModule{"LegionScienceTechModule"};
inline constexpr ModuleName<> LegionShopModule{"LegionShopModule"};
inline constexpr ModuleName<> LegionTaskModule{"LegionTaskModule"};
inline constexpr ModuleName<> LegionWelfareModule{"LegionWelfareModule"};
}  // namespace Modules
