// How long an army marches on the world map, and how fast it gathers there.
#pragma once
#include <cmath>

#include "framework/config_data_manager.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/world/world_proxy.h"
#include "platform/core/whole.h"
#include "server/world.h"

inline int marchSeconds(WorldTile from, WorldTile to, MarchingType type = MarchingType::World) {
  Row march = ConfigDataManager::find(ConfigData::WorldMarchingConfig, int(type));
  double way = std::hypot(double(from.x) - to.x, double(from.y) - to.y);  // a request may name a tile off the map
  return toWhole(way * march.num("timeEach") + march.num("timeLimit"));
}

// The way from the player's city, at the speed of his armies.
inline int marchSeconds(const Player& player, WorldTile to, MarchingType type = MarchingType::World) {
  int seconds = marchSeconds(player.home(), to, type);
  int64_t faster = player.attr(PlayerPowerDefine::NOR_POWER_speedRate) +
                   (type == MarchingType::Rebels ? player.attr(UntoldPower::REBEL_MARCH) : 0);
  return int(std::ceil(seconds / (1 + double(faster) / 10000)));
}

// What a team gathers in a second at a resource point of this richness.
inline double gatheringSpeed(const Player& player, Row point, int richness) {
  double faster = WorldProxy::getPlusValueByLoyalty(richness) + double(player.attr(UntoldPower::GATHERING)) / 100;
  return std::max(1.0, point.num("product") * faster);
}
