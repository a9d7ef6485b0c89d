// Where the tiles of the world lie on its floor: a diamond of 600 by 600 tiles with a margin of one, seen from above at
// an angle. Tile (0, 0) is its lower corner; x grows to the upper right, y to the upper left.
#pragma once
#include <cmath>

#include "game/global_config.h"
#include "game/world_layout.h"
#include "game/world_tile.h"
#include "platform/scene/geometry.h"

struct MapDef {
  static constexpr float floorWidth = 1200, floorHeight = 600;  // the size of a piece of ground, unscaled
  static constexpr float tileWidth = floorWidth / 4 * GlobalConfig::worldMapScale;
  static constexpr float tileHeight = floorHeight / 4 * GlobalConfig::worldMapScale;
  static constexpr int tileMaxSize = WorldLayout::size + 2;
  static constexpr Size mapSize{tileWidth * tileMaxSize, tileHeight* tileMaxSize};
  static constexpr Vec2 mapOrigin{mapSize.width / 2, tileHeight};
  static constexpr Vec2 mapTopPoint{mapSize.width / 2, mapSize.height - tileHeight};
  static constexpr Vec2 mapLeftPoint{tileWidth, mapSize.height / 2};
  static constexpr Vec2 mapRightPoint{mapSize.width - tileWidth, mapSize.height / 2};

  // The middle of a tile.
  static constexpr Vec2 worldTileToScreen(int x, int y) {
    // Floats, as whole numbers from a server could be too large to add up.
    float column = float(x);
    float row = float(y);
    return {mapOrigin.x + (column - row) * tileWidth / 2, mapOrigin.y + (column + row + 1) * tileHeight / 2};
  }
  // The tile below a point, also beyond the edge. A border belongs to the lower tile.
  static WorldTile screenToWorldTile(Vec2 point) {
    double u = 2.0 * (point.x - mapOrigin.x) / tileWidth;
    double v = 2.0 * (point.y - mapOrigin.y) / tileHeight;
    return {int(std::ceil((u + v - 2) / 2)), int(std::ceil((v - u) / 2 - 1))};
  }
};
