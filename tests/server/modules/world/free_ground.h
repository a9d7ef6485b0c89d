// Places on the world map where something new can stand.
#pragma once
#include <set>

#include "framework/config_data_manager.h"
#include "game/world_layout.h"
#include "server/march_goal.h"
#include "server/modules/world/bandits.h"

inline bool isNear(WorldTile a, WorldTile b, int reach) {
  return std::max(std::abs(a.x - b.x), std::abs(a.y - b.y)) <= reach;
}

// Ground where somebody lives, or something stands for a time.
inline std::set<WorldTile> takenGround(World& world) {
  std::set<WorldTile> taken{world.player.home()};
  for (const auto* some : {&world.cast.others(), &world.cast.afar()})
    for (const Cast::Person& who : *some) taken.insert(who.city);
  for (const auto& standing : world.shared.of<MapState>().tiles)
    for (const Json& tile : standing()) taken.insert({tile["x"], tile["y"]});
  return taken;
}

// Free ground, the nearest first, with `apart` tiles between one and the next. `others` aren't free, nor are the camps of
// bandits, who come back to them.
inline std::vector<WorldTile> freeGround(World& world, WorldTile middle, int count, int apart,
                                         const std::vector<WorldTile>& others = {}) {
  std::set<WorldTile> taken = takenGround(world);
  taken.insert(others.begin(), others.end());
  for (const Json& camp : world.player.part(BANDIT_CAMPS)) taken.insert({camp["x"], camp["y"]});

  std::vector<WorldTile> found;
  for (int ring = apart + 1; ring < WorldLayout::size && int(found.size()) < count; ++ring) {
    for (int x = middle.x - ring; x <= middle.x + ring; ++x) {
      for (int y = middle.y - ring; y <= middle.y + ring; ++y) {
        WorldTile at{x, y};
        if (isNear(at, middle, ring - 1) || int(found.size()) == count || !WorldLayout::isFree(x, y) ||
            taken.contains(at))
          continue;
        if (std::ranges::any_of(found, [&](WorldTile other) { return isNear(at, other, apart); })) continue;
        found.push_back(at);
      }
    }
  }
  return found;
}

inline WorldTile freePlaceBeside(World& world, WorldTile at, const std::vector<WorldTile>& others = {}) {
  constexpr int count = 1, apart = 1;
  return freeGround(world, at, count, apart, others).front();
}
