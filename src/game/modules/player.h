// The modules of the player.
#pragma once
#include "game/module_name.h"

struct EspecialUseOpen;
struct ReportOpen;

namespace Modules {
inline constexpr ModuleName<> BagModule{"BagModule"};
inline constexpr ModuleName<EspecialUseOpen> EspecialGoodsUseModule{"EspecialGoodsUseModule"};
inline constexpr ModuleName<> FightingCapModule{"FightingCapModule"};
inline constexpr ModuleName<> GainModule{"GainModule"};  // what strengthens or weakens the player for a time
inline constexpr ModuleName<> HeadAndPendantModule{"HeadAndPendantModule"};
inline constexpr ModuleName<> PersonInfoModule{"PersonInfoModule"};
inline constexpr ModuleName<> RankModule{"RankModule"};
inline constexpr ModuleName<> RealNameModule{"RealNameModule"};
inline constexpr ModuleName<ReportOpen> ReportModule{"ReportModule"};  // reports what another player has said
inline constexpr ModuleName<> SettingModule{"SettingModule"};
inline constexpr ModuleName<> TaskModule{"TaskModule"};
}  // namespace Modules
