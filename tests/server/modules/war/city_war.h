// What the wars over towns, lord cities and imperial cities share.
#pragma once
#include "framework/config_data_manager.h"
#include "game/proxy/world/world_proxy.h"
#include "server/march_goal.h"
#include "server/modules/army/way.h"
#include "server/world.h"

inline int marchTime(const World& world, Row place) {
  return marchSeconds(world.player, {place.num("dataX"), place.num("dataY")});
}

// The player's teams that are there, or on their way.
inline std::vector<Json> teamsAt(World& world, Row place, std::optional<March> as = {}) {
  std::vector<Json> there;
  for (const Json& team : world.player.part("list")) {
    bool isThere = team["x"] == place.num("dataX") && team["y"] == place.num("dataY");
    if (isThere && (as ? team["type"] == int(*as) : team["type"] != int(March::RETURN))) there.push_back(team);
  }
  return there;
}
