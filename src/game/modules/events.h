// The modules of activities.
#pragma once
#include "game/module_name.h"

struct ActivityOpen;
struct GameActivityOpen;

namespace Modules {
inline constexpr ModuleName<> ActivityCenterModule{"ActivityCenterModule"};  // limited activities, battles, exams
inline constexpr ModuleName<> ActivityRankModule{"ActivityRankModule"};
inline constexpr ModuleName<ActivityOpen> ActivityShopModule{"ActivityShopModule"};
inline constexpr ModuleName<ActivityOpen> BroadSealModule{"BroadSealModule"};
inline constexpr ModuleName<ActivityOpen> ChangeLuckModule{"ChangeLuckModule"};
inline constexpr ModuleName<ActivityOpen> ChargeShareModule{"ChargeShareModule"};
inline constexpr ModuleName<ActivityOpen> CollectBlessModule{"CollectBlessModule"};
inline constexpr ModuleName<ActivityOpen> ConsortModule{"ConsortModule"};
inline constexpr ModuleName<ActivityOpen> CookingWineModule{"CookingWineModule"};
inline constexpr ModuleName<ActivityOpen> DayRechargeModule{"DayRechargeModule"};
inline constexpr ModuleName<ActivityOpen> DayTurntableModule{"DayTurntableModule"};
inline constexpr ModuleName<ActivityOpen> EmperorAwardModule{"EmperorAwardModule"};
inline constexpr ModuleName<GameActivityOpen> GameActivityModule{"GameActivityModule"};  // regular activities
inline constexpr ModuleName<ActivityOpen> GeneralAndSoldierModule{"GeneralAndSoldierModule"};
inline constexpr ModuleName<ActivityOpen> JingJueCityModule{"JingJueCityModule"};
inline constexpr ModuleName<ActivityOpen> LegionRichModule{"LegionRichModule"};
inline constexpr ModuleName<ActivityOpen> LionTurntableModule{"LionTurntableModule"};
inline constexpr ModuleName<ActivityOpen> LuckTurntableModule{"LuckTurntableModule"};
inline constexpr ModuleName<ActivityOpen> MartialTeachModule{"MartialTeachModule"};
inline constexpr ModuleName<> OpenServerGiftModule{"OpenServerGiftModule"};
inline constexpr ModuleName<> PalaceExamModule{"PalaceExamModule"};
inline constexpr ModuleName<ActivityOpen> PartsGodModule{"PartsGodModule"};
inline constexpr ModuleName<> ProvincialExamModule{"ProvincialExamModule"};
inline constexpr ModuleName<ActivityOpen> PullBarActivityModule{"PullBarActivityModule"};
inline constexpr ModuleName<ActivityOpen> RechargeRebateModule{"RechargeRebateModule"};
inline constexpr ModuleName<ActivityOpen> RedPacketModule{"RedPacketModule"};
inline constexpr ModuleName<ActivityOpen> RichPowerfulVillageModule{"RichPowerfulVillageModule"};
inline constexpr ModuleName<ActivityOpen> SmashEggModule{"SmashEggModule"};
inline constexpr ModuleName<ActivityOpen> SpringSquibModule{"SpringSquibModule"};
inline constexpr ModuleName<> TigerMachineModule{"TigerMachineModule"};
inline constexpr ModuleName<ActivityOpen> VipBoxModule{"VipBoxModule"};
inline constexpr ModuleName<ActivityOpen> VipRebateModule{"VipRebateModule"};
}  // namespace Modules
