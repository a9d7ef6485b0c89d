// The modules of the guide.
#pragma once
#include "game/module_name.h"

struct UnlockOpen;

namespace Modules {
inline constexpr ModuleName<> DramaModule{"DramaModule"};
inline constexpr ModuleName<> GuideModule{"GuideModule"};
inline constexpr ModuleName<UnlockOpen> UnlockModule{"UnlockModule"};
}  // namespace Modules
