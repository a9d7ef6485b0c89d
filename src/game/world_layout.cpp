#include "game/world_layout.h"

#include <array>
#include <map>

#include "framework/config_data_manager.h"
#include "framework/look_up.h"
#include "framework/nth.h"
#include "game/world_tile.h"
#include "platform/core/until_restart.h"

namespace {

constexpr int kPatternSize = 50;  // tiles a side
constexpr int kResourceKinds = 5;

struct Rect {
  int left = 0, right = 0, bottom = 0, top = 0;  // right and top still belong to it
  bool holds(int x, int y) const { return x >= left && x <= right && y >= bottom && y <= top; }
};
Rect rectOf(Row row) { return {row.num("xorigin"), row.num("xend"), row.num("yorigin"), row.num("yend")}; }

struct Ground {
  Rect rect;
  int group;
};
struct LordCity {
  int id;
  Rect area;  // the safe area, which overlaps no other
};
struct Layout {
  std::vector<Ground> grounds;
  std::map<int, std::array<WorldLayout::Res, kPatternSize * kPatternSize>> patterns;  // by ground group
  std::vector<Rect> locks;                                                            // kept for towns and cities
  std::vector<LordCity> lordCities;
  std::map<WorldTile, int> lordCityTiles;

  Layout() {
    for (Row row : ConfigDataManager::table(ConfigData::MapPosGroundConfig))
      grounds.push_back({rectOf(row), row.num("groundNum")});

    for (Row row : ConfigDataManager::table(ConfigData::MapSampleConfig)) {
      int kind = row.num("restype");
      int tile = row.num("randnum");  // its number in the pattern
      const bool isInPattern = tile >= 0 && tile < kPatternSize * kPatternSize;
      // Empty ground has kind 6. It isn't stored.
      if (kind < 1 || kind > kResourceKinds || !isInPattern) continue;
      patterns[row.num("group")][size_t(tile)] = {kind, row.num("level")};
    }

    for (Row row : ConfigDataManager::table(ConfigData::MapLockConfig)) locks.push_back(rectOf(row));

    for (Row row : ConfigDataManager::table(ConfigData::CityRewardConfig)) {
      Rect area{WorldLayout::size, 0, WorldLayout::size, 0};  // holds nothing yet
      for (int sort : row.cells<int>("buffRange")) {
        Rect part = rectOf(ConfigDataManager::find(ConfigData::MapGenerateConfig, {{"sort", sort}}));
        area = {std::min(area.left, part.left), std::max(area.right, part.right), std::min(area.bottom, part.bottom),
                std::max(area.top, part.top)};
      }
      lordCities.push_back({row.num("ID"), area});
    }

    for (Row row : ConfigDataManager::table(ConfigData::CityBattleConfig))
      for (const WorldTile& tile : row.cells<WorldTile>("cityCoordinate")) lordCityTiles[tile] = row.num("ID");
  }
};
UntilRestart<Layout> layout;

// 0 at the beginning, 1 between, 2 at the end.
constexpr int partOf(int at, int first, int last) {
  if (at == first) return 0;
  return at == last ? 2 : 1;
}

}  // namespace

Row WorldLayout::Res::config() const { return ConfigDataManager::find(ConfigData::ResourcePointConfig, resPointId()); }

WorldLayout::Res WorldLayout::getTileByPos(int x, int y) {
  constexpr int usualGround = 11;
  int group = usualGround;
  for (const Ground& ground : layout->grounds) {
    if (ground.rect.holds(x, y)) {
      group = ground.group;
      break;
    }
  }

  const int place = wrapped(x, kPatternSize) * kPatternSize + wrapped(y, kPatternSize);
  return lookUpOrEmpty(layout->patterns, group)[size_t(place)];
}

bool WorldLayout::isLockPos(int x, int y) {
  return std::ranges::any_of(layout->locks, [&](const Rect& lock) { return lock.holds(x, y); });
}

bool WorldLayout::isFree(int x, int y) { return isInside(x, y) && !getTileByPos(x, y) && !isLockPos(x, y); }

int WorldLayout::getLordCityId(int x, int y) { return lookUpOrEmpty(layout->lordCityTiles, {x, y}); }

int WorldLayout::getLordCityIdByPos(int x, int y) {
  int id = 0;
  for (const LordCity& city : layout->lordCities)
    if (city.area.holds(x, y)) id = city.id;
  return id;
}

int WorldLayout::getSafeNodeType(int x, int y) {
  for (const LordCity& city : layout->lordCities) {
    const Rect& area = city.area;
    if (!area.holds(x, y)) continue;
    const int row = partOf(y, area.bottom, area.top);
    const int column = partOf(x, area.left, area.right);
    return row * 3 + column + 1;
  }
  return 0;
}
