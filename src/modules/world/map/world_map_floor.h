// What the player moves under his finger: the ground of the world, and the layers of all that stands on it. Its points
// are those of MapDef. The ground is one picture that repeats; as many pieces as cover the view follow it.
#pragma once
#include <map>

#include "platform/scene/sprite.h"

class WorldMapFloor : public Node {
 public:
  enum Layer { GROUND, SAFE_RANGE, NODES, MARCH_LINES, MARCH_ACTORS, NAMES, LAYERS };  // from the lowest to the highest

  // Reads the ground's picture ahead, by its number: mapBg in MapBgConfig.
  static void loadBackground(int type);

  WorldMapFloor();
  Node& layer(Layer which) { return *layers_[which]; }
  void setBackground(int type);
  void setGridVisible(bool isVisible);  // the grid shows the borders of the tiles while a finger holds the map
  void cover(const Rect& seen);         // lays ground wherever it is seen, in points of the floor
  // A copy of a tile's layout. The map shows hundreds of tiles of a few kinds, so each layout is built only once.
  std::shared_ptr<Node> copyLayout(const std::string& layout);

 private:
  struct Piece {
    Sprite& ground;
    Sprite& grid;
  };
  Piece& getOrMakePiece(size_t index);  // makes all pieces up to this one

  Node* layers_[LAYERS];
  Node& grid_;
  std::vector<Piece> pieces_;
  std::map<std::string, std::shared_ptr<Node>> layouts_;  // by name
  int background_ = 1;
  Vec2 corner_{-1e9f, 0};          // the lower left corner of the first piece
  size_t columns_ = 0, rows_ = 0;  // of pieces that are seen
};
