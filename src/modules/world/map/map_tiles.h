// The tiles in view, each with a node that shows what WorldProxy::tile() says. Nodes of tiles that leave are reused.
#pragma once
#include <map>

#include "modules/world/map/tile_node.h"

class MapTiles : public Owner {
 public:
  explicit MapTiles(WorldMapFloor& floor);

  // Has to be called after each move of the map. What is seen is given in points of the floor, see MapDef.
  void layTiles(const Rect& seen);
  void refresh();  // draws the tiles whose records have changed
  // Draws all tiles of a kind whose look has changed, although their records haven't.
  void redraw(WorldTileType kind);
  void update();  // has to be called every second

  TileNode* find(WorldTile tile) const;     // null if the tile isn't in view
  TileNode* covering(Vec2 position) const;  // the node whose picture reaches over this point of the screen, or null
  Handler<void(TileNode*)> onShown;         // called when a node has got a tile, or its tile has changed

 private:
  // A part of the world, from column to column (x - y) and from row to row (x + y); an empty one at first.
  struct Window {
    int left = 0, right = -1, bottom = 0, top = -1;
    bool operator==(const Window&) const = default;
    bool holds(WorldTile t) const {
      return t.x - t.y >= left && t.x - t.y <= right && t.x + t.y >= bottom && t.x + t.y <= top;
    }
  };
  void show(WorldTile tile, TileNode::Appears appears);
  void setAside(std::unique_ptr<TileNode> node);

  WorldMapFloor& floor_;
  Window window_;
  std::string legion_;  // the player's own legion, whose cities have a colour of their own
  std::map<WorldTile, std::unique_ptr<TileNode>> nodes_;                        // the nodes of the tiles in view
  std::map<WorldTileType, std::vector<std::unique_ptr<TileNode>>> spareNodes_;  // the nodes that wait for a tile
  double askedAt_ = -1e9;       // in Clock::seconds(): when update() last asked the server for news of a tile
  WorldTile askedFor_{-1, -1};  // that tile
};
