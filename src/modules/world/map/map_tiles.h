// The tiles in view, each with a node that shows what WorldProxy::tile() says. Nodes of tiles that leave are reused.
#pragma once
#include <map>

#include "modules/world/map/tile_node.h"

class MapTiles : public Owner {
 public:
  explicit MapTiles(WorldMapFloor& floor);

  void lay(const Rect& seen);       // in points of the floor, after each move
  void refresh();                   // draws the tiles anew that have changed
  void redraw(WorldTileType kind);  // a kind whose look has changed, though its tiles have not
  void update();                    // every second

  TileNode* find(WorldTile tile) const;  // none where nothing is laid
  TileNode* covering(Vec2 at) const;     // the tile whose picture reaches over this screen point
  Handler<void(TileNode*)> onShown;      // a node has got a tile, or its tile has changed

 private:
  struct Window {  // columns x - y and rows x + y of tiles
    int left = 0, right = -1, bottom = 0, top = -1;
    bool operator==(const Window&) const = default;
    bool holds(WorldTile t) const {
      return t.x - t.y >= left && t.x - t.y <= right && t.x + t.y >= bottom && t.x + t.y <= top;
    }
  };
  void show(WorldTile at, TileNode::Appears how);
  void park(std::unique_ptr<TileNode> node);

  WorldMapFloor& floor_;
  Window window_;
  std::string legion_;  // the player's own legion, whose cities have a colour of their own
  std::map<WorldTile, std::unique_ptr<TileNode>> laid_;
  std::map<WorldTileType, std::vector<std::unique_ptr<TileNode>>> parked_;
  double askedAt_ = -1e9;  // when update() last asked the server for news of a tile
  WorldTile askedFor_{-1, -1};
};
