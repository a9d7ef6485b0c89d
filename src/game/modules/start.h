// The modules of start-up.
#pragma once
#include "game/module_name.h"

namespace Modules {
inline constexpr ModuleName<> CreateRoleModule{"CreateRoleModule"};
inline constexpr ModuleName<> LoaderModule{"LoaderModule"};
inline constexpr ModuleName<> LoginModule{"LoginModule"};
}  // namespace Modules
