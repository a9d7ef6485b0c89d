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
  TilePlace placeAt(Vec2 position) const;
  // The tile that the layer of this name shows at a place. Null or 0 outside of the map, and where the layer has no
  // tile.
  Sprite* tile(std::string_view layerName, TilePlace place) const;
  int gid(std::string_view layerName, TilePlace place) const;
  void setGid(std::string_view layerName, TilePlace place, int gid);
  Frame picture(int gid) const;

 private:
  struct Slot {
    size_t layer = 0, tile = 0;  // the layer's index, and the tile's in it
  };
  std::optional<Slot> slotAt(std::string_view layerName, TilePlace place) const;  // none without such a layer or place
  void updateSprite(Slot slot);

  TmxMap map_;
  std::vector<std::vector<Sprite*>> sprites_;  // for each layer, in the order of its tiles; null: no tile was shown yet
};
