// The modules of heroes.
#pragma once
#include "game/module_name.h"

struct HeroGetOpen;
struct HeroTrainOpen;

namespace Modules {
inline constexpr ModuleName<HeroGetOpen> HeroGetModule{"HeroGetModule"};
inline constexpr ModuleName<> HeroHallModule{"HeroHallModule"};  // the mansion, with all heroes
inline constexpr ModuleName<> HeroModule{"HeroModule"};          // the lineup
inline constexpr ModuleName<> HeroPokedexModule{"HeroPokedexModule"};
inline constexpr ModuleName<HeroTrainOpen> HeroTrainModule{"HeroTrainModule"};
inline constexpr ModuleName<> PubModule{"PubModule"};  // the tavern, which brings new heroes
}  // namespace Modules
