// The modules of gear.
#pragma once
#include "game/module_name.h"

struct EquipSoulOpen;
struct HeroTreaPutOpen;
struct HeroTreaTrainOpen;
struct PartsStrengthenOpen;

namespace Modules {
inline constexpr ModuleName<> ConsigliereImgModule{"ConsigliereImgModule"};  // the album of all advisers
inline constexpr ModuleName<> ConsigliereModule{"ConsigliereModule"};
inline constexpr ModuleName<> EquipImgModule{"EquipImgModule"};  // the gallery of all generals
inline constexpr ModuleName<> EquipModule{"EquipModule"};        // the player's generals and their equipment
inline constexpr ModuleName<EquipSoulOpen> EquipSoulModule{"EquipSoulModule"};
inline constexpr ModuleName<HeroTreaPutOpen> HeroTreaPutModule{"HeroTreaPutModule"};
inline constexpr ModuleName<HeroTreaTrainOpen> HeroTreaTrainModule{"HeroTreaTrainModule"};
inline constexpr ModuleName<> HeroTreaWarehouseModule{"HeroTreaWarehouseModule"};
inline constexpr ModuleName<> LotteryEquipModule{"LotteryEquipModule"};
inline constexpr ModuleName<> PartsModule{"PartsModule"};
inline constexpr ModuleName<PartsStrengthenOpen> PartsStrengthenModule{"PartsStrengthenModule"};
inline constexpr ModuleName<> PartsWarehouseModule{"PartsWarehouseModule"};
}  // namespace Modules
