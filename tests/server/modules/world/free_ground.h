// Places on the world map where something new can stand, the nearest first: free ground on which nobody lives, with
// `apart` tiles between one and the next.
#pragma once
#include "framework/config_data_manager.h"
#include "game/world_layout.h"
#include "server/world.h"

inline std::vector<WorldTile> freeGround(const World& world, WorldTile middle, int count, int apart,
                                         const std::vector<WorldTile>& taken = {}) {
  std::vector<WorldTile> found;
  auto isNear = [](WorldTile a, WorldTile b, int reach) {
    return std::max(std::abs(a.x - b.x), std::abs(a.y - b.y)) <= reach;
  };
  for (int ring = apart + 1; ring < WorldLayout::size && int(found.size()) < count; ++ring)
    for (int x = middle.x - ring; x <= middle.x + ring; ++x)
      for (int y = middle.y - ring; y <= middle.y + ring; ++y) {
        WorldTile at{x, y};
        bool isOnRing = std::max(std::abs(x - middle.x), std::abs(y - middle.y)) == ring;
        if (!isOnRing || int(found.size()) == count || !WorldLayout::isFree(x, y) || world.cast.at(at)) continue;
        auto isTaken = [&](WorldTile other) { return isNear(at, other, apart); };
        if (std::ranges::any_of(found, isTaken) || std::ranges::find(taken, at) != taken.end()) continue;
        found.push_back(at);
      }
  return found;
}
