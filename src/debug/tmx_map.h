// Maps of the tile editor (.tmx): orthogonal ones, with their tiles as CSV or XML, and objects. All positions are in
// pixels from the map's lower left corner, but rows of tiles count from the top. A tile's gid is a number that no other
// tile in the map's sets has.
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
  std::vector<Vec2> line = {};  // its points, if the object is a line
  std::map<std::string, std::string> properties = {};
};

struct TmxMap {
  struct Layer {
    std::string name;
    std::vector<int> gids;  // 0: no tile
  };
  struct Group {
    std::string name;
    std::vector<TmxObject> objects;
  };
  int columns = 0, rows = 0;
  Size tile;
  std::vector<TmxTileSet> tileSets;
  std::vector<Layer> layers;
  std::vector<Group> groups;

  // None, and a log line, if the file is missing or damaged.
  static std::optional<TmxMap> load(std::string_view name);
  // None if the text is damaged; `problem` says in what way.
  static std::optional<TmxMap> parse(std::string_view text, std::string& problem);

  Size size() const { return {float(columns) * tile.width, float(rows) * tile.height}; }
  const std::vector<TmxObject>* objects(std::string_view groupName) const;  // null without such a group
  const TmxTileSet* tileSetOf(int gid) const;                               // null when no set has the tile
};
