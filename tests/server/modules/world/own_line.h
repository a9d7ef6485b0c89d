// The player's own team as the world map shows it on the road.
#pragma once
#include "game/proxy/army/march_proxy.h"
#include "server/world.h"

// Types of RoadProxy::MARCH_CHANGED. Changed: an army is new, or goes another way.
inline constexpr int kLineChanged = 1, kLineGone = 2;

inline bool isOnRoad(const Json& team) {
  March type = team["type"];
  return type == March::ATTACK || type == March::RETURN || type == March::GO_HELP;
}

inline Json ownLine(const Player& player, const Json& team) {
  return {{"teamId", team["id"]},
          {"playerId", player.info["playerId"]},
          {"legionId", player.info.value("legionId", "0")},
          {"startX", team["startx"]},
          {"startY", team["starty"]},
          {"endX", team["x"]},
          {"endY", team["y"]},
          {"alreadyTime", team["alreadyTime"]},
          {"totalTime", team["totalTime"]}};
}
