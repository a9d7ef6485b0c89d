// The server's kinds of fights. Tables and reports know further ones, which no code asks for by name.
#pragma once

namespace BattleType {
inline constexpr int level = 1;    // campaign
inline constexpr int explore = 2;  // adventures
inline constexpr int arena = 3;
inline constexpr int world = 4;      // resource points on the world map
inline constexpr int palyerRes = 5;  // other players' cities
inline constexpr int legion = 6;     // legion dungeons
inline constexpr int world_boss = 7;
inline constexpr int qunxiong = 8;  // warlords
inline constexpr int kill = 9;      // bandits
inline constexpr int west = 10;     // the march west
inline constexpr int rebels = 11;
inline constexpr int emperor_city = 12;
inline constexpr int world_def = 13;  // defence of one's own city
}  // namespace BattleType
