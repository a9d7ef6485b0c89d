// The modules of wars and campaigns.
#pragma once
#include "game/module_name.h"

struct ArenaReportDetail;
struct BattleOpen;
struct DungeonTarget;
struct LegionChapterOpen;
struct TownTradeOpen;
struct WhichCity;
struct WorldTile;

namespace Modules {
inline constexpr ModuleName<ArenaReportDetail> ArenaMailModule{"ArenaMailModule"};
inline constexpr ModuleName<> ArenaModule{"ArenaModule"};
inline constexpr ModuleName<> ArenaShopModule{"ArenaShopModule"};
inline constexpr ModuleName<BattleOpen> BattleModule{"BattleModule"};
inline constexpr ModuleName<DungeonTarget> DungeonModule{"DungeonModule"};  // a chapter of the campaign
inline constexpr ModuleName<LegionChapterOpen> DungeonXModule{"DungeonXModule"};
inline constexpr ModuleName<> EmperorCityModule{"EmperorCityModule"};
inline constexpr ModuleName<> EmperorReportModule{"EmperorReportModule"};
inline constexpr ModuleName<> LimitExpModule{"LimitExpModule"};  // the expedition to the west
inline constexpr ModuleName<WhichCity> LordCityModule{"LordCityModule"};
inline constexpr ModuleName<WhichCity> LordCityRankModule{"LordCityRankModule"};
inline constexpr ModuleName<WhichCity> LordCityRecordModule{"LordCityRecordModule"};
inline constexpr ModuleName<> PopularSupportModule{"PopularSupportModule"};
inline constexpr ModuleName<> RegionModule{"RegionModule"};  // the campaign, with all its chapters
inline constexpr ModuleName<> TownRankModule{"TownRankModule"};
inline constexpr ModuleName<WorldTile> TownReportModule{"TownReportModule"};
inline constexpr ModuleName<TownTradeOpen> TownTradeModule{"TownTradeModule"};
inline constexpr ModuleName<> WarlordsFieldModule{"WarlordsFieldModule"};
inline constexpr ModuleName<> WarlordsModule{"WarlordsModule"};
inline constexpr ModuleName<> WarlordsRankModule{"WarlordsRankModule"};
inline constexpr ModuleName<> WorldBossModule{"WorldBossModule"};
}  // namespace Modules
