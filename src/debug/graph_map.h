// The roads of a tile map. Its object layers node0 to node4 hold the places, and the layer "edge" holds the lines
// between them. A place's id is what the tile editor calls the object's "type".
#pragma once
#include <map>
#include <string>
#include <vector>

#include "debug/tmx_view.h"

struct VertexNode {
  int type = 0;  // the number of its layer: 0 to 4
  Vec2 middle;   // of its tile, on the map
  // The places that roads lead to from here. One with two roads is there twice.
  std::vector<const VertexNode*> relationNodes;
};

class GraphMap {
 public:
  explicit GraphMap(const TmxMap& map);
  GraphMap(const GraphMap&) = delete;

  int xPos2Tile(float x) const { return int(std::floor(x / tile_.width)); }
  int yPos2Tile(float y) const { return int(std::floor((height_ - y) / tile_.height)); }
  // The place of the tile whose lower left corner this is.
  TilePlace nodeTilePos(Vec2 corner) const;

  // The places by the "column-row" of their tiles.
  const std::map<std::string, VertexNode>& vertexNodeMap() const { return nodes_; }
  const VertexNode* getVertexNodeByPos(TilePlace place) const;  // null on an empty tile
  // Every path from start to target that passes no place twice.
  std::vector<std::vector<const VertexNode*>> getPaths(const VertexNode& start, const VertexNode& target) const;

  const std::string& xml() const { return xml_; }
  // Writes xml() to "map.xml" among the client's own files. Returns the path, or nothing when that fails.
  std::string exportMapXml() const;

 private:
  void addNodes(int layer, const std::vector<TmxObject>& objects);
  void addEdges(const std::vector<TmxObject>& objects);
  TilePlace placeOf(Vec2 position) const { return {xPos2Tile(position.x), yPos2Tile(position.y)}; }

  Size tile_;
  float height_;  // of the map
  std::map<std::string, VertexNode> nodes_;
  std::string xml_;
};
