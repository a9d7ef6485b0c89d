// The server's kinds of fights, as FightControlConfig lists them.
#pragma once

namespace BattleType {
inline constexpr int level = 1;    // campaign
inline constexpr int explore = 2;  // adventures
inline constexpr int arena = 3;
inline constexpr int world = 4;      // resource points on the world map
inline constexpr int world_def = 5;  // players' cities
inline constexpr int legion = 6;     // legion dungeons
inline constexpr int world_boss = 7;
inline constexpr int qunxiong = 8;    // warlords
inline constexpr int kill = 9;        // bandits
inline constexpr int west = 10;       // the march west
inline constexpr int lord_boss = 11;  // the boss of a lord city
inline constexpr int lord_city = 12;  // its wall, or one of its defenders
inline constexpr int rebels = 14;
inline constexpr int palyerRes = 15;  // resource points that a player holds
inline constexpr int town = 16;       // held by a legion
inline constexpr int free_town = 17;  // held by nobody
inline constexpr int emperor_city = 18;
}  // namespace BattleType
