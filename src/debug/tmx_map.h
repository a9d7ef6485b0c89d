// Maps of the tile editor (.tmx): orthogonal ones, with their tiles as CSV or XML, and objects. All places are pixels
// of the map from its lower left corner; rows of tiles count from the top. A tile is known by its gid, a number that no
// other tile in the map's sets has.
#pragma once
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/scene/geometry.h"

struct TmxTileSet {
  int firstGid = 1, count = 0;  // its tiles have the gids from firstGid on
  // One picture that is cut into tiles, or a picture for each of them.
  std::string picture = {};
  int columns = 0;
  std::map<int, std::string> pictures = {};
};

struct TmxObject {
  std::string name, type;
  Rect area = {};
  int gid = 0;                  // of the tile that it shows; 0: none
  std::vector<Vec2> line = {};  // its corners, if it is a line
  std::map<std::string, std::string> properties = {};
};

struct TmxMap {
  struct Layer {
    std::string name;
    std::vector<int> gids;  // 0: no tile
  };
  struct Objects {
    std::string name;
    std::vector<TmxObject> all;
  };
  int columns = 0, rows = 0;
  Size tile;
  std::vector<TmxTileSet> tileSets;
  std::vector<Layer> layers;
  std::vector<Objects> groups;

  // Nothing, and a log line, when there is no such file or something in it makes no sense.
  static std::optional<TmxMap> load(std::string_view name);
  static std::optional<TmxMap> parse(std::string_view text, std::string& problem);

  Size size() const { return {float(columns) * tile.width, float(rows) * tile.height}; }
  const std::vector<TmxObject>* objects(std::string_view group) const;  // null without such a group
  const TmxTileSet* tileSetOf(int gid) const;                           // null when no set has the tile
};
