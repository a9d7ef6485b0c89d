// A tile map on the screen: its layers, back to front, and above them the objects that show a tile.
#pragma once
#include "debug/tmx_map.h"
#include "platform/scene/sprite.h"

struct TilePlace {
  int column = 0, row = 0;  // from the upper left
  bool operator==(const TilePlace&) const = default;
};

class TmxView : public Node {
 public:
  explicit TmxView(TmxMap map);

  const TmxMap& map() const { return map_; }
  TilePlace placeAt(Vec2 inside) const;
  // What a layer of that name has at a place. None outside of it, and where it shows no tile.
  Sprite* tile(std::string_view layer, TilePlace at) const;
  int gid(std::string_view layer, TilePlace at) const;
  void setGid(std::string_view layer, TilePlace at, int gid);
  Frame picture(int gid) const;

 private:
  struct Slot {
    size_t layer = 0, tile = 0;  // the layer's index, and the tile's in it
  };
  std::optional<Slot> slotAt(std::string_view layer, TilePlace at) const;  // nothing without such a layer or place
  void show(Slot slot);

  TmxMap map_;
  std::vector<std::vector<Sprite*>> sprites_;  // by layer, like its tiles
};
