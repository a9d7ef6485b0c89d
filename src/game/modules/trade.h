// The modules of shops and payments.
#pragma once
#include "game/module_name.h"

namespace Modules {
inline constexpr ModuleName<> GiftBagModule{"GiftBagModule"};
inline constexpr ModuleName<> RechargeModule{"RechargeModule"};
inline constexpr ModuleName<> ShopModule{"ShopModule"};
inline constexpr ModuleName<> VipSupplyModule{"VipSupplyModule"};
}  // namespace Modules
