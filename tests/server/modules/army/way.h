// How long an army marches on the world map.
#pragma once
#include <cmath>

#include "framework/config_data_manager.h"
#include "server/world.h"

inline int marchSeconds(WorldTile from, WorldTile to) {
  Row march = ConfigDataManager::find(ConfigData::WorldMarchingConfig, 1);
  return int(std::hypot(from.x - to.x, from.y - to.y) * march.num("timeEach") + march.num("timeLimit"));
}
// From the player's city, at the speed of his armies.
inline int marchSeconds(const Player& player, WorldTile to) {
  int seconds = marchSeconds({player.info["worldTileX"], player.info["worldTileY"]}, to);
  return int(std::ceil(seconds / (1 + double(player.attr(PlayerPowerDefine::NOR_POWER_speedRate)) / 10000)));
}
