// What stands on a tile of the world map, and the label with its name, which no neighbour covers. A node draws any tile
// of its kind, one after the other; what it looks like stands in the kind's layout, "body" and "label".
#pragma once
#include "game/proxy/world/world_proxy.h"
#include "modules/world/map/world_map_floor.h"

class Text;

class TileNode : public Owner {
 public:
  static std::unique_ptr<TileNode> make(WorldTileType kind, WorldMapFloor& floor);
  virtual ~TileNode();

  enum class Appears { AT_ONCE, GENTLY };
  void show(const WorldTileInfo& info, Appears appears);
  void land();  // lets the city on it come down from the sky
  void hide();  // until the node is to show another tile
  const WorldTileInfo& info() const { return info_; }
  Node& body() const { return body_; }

  virtual void update() {}  // called every second
  // Whether the state of the tile has ended, so that the server has to be asked for the next one.
  virtual bool wantsNews() const { return false; }
  // Whether a picture that is larger than the tile is at this point of the screen.
  virtual bool covers(Vec2) const { return false; }

 protected:
  TileNode(WorldMapFloor& floor, const std::string& layout);
  virtual void draw() = 0;

  static void setName(Sprite& plate, const std::string& name, Color color);  // fits the plate to the name
  static void setLegion(Node& row, const std::string& legion);  // the holder's; without one the row says so in red
  static void setTime(Node& row, const std::string& time);      // an empty text hides the row

  Node& label() const { return label_; }
  WorldTileInfo info_;  // always has the record of its kind: WorldProxy leaves out other tiles

 private:
  TileNode(WorldMapFloor& floor, const std::shared_ptr<Node>& layout);
  void showSafeArea();
  Node& body_;
  Node& label_;
  Node& safeAreaLayer_;         // the layer of the safe areas
  Sprite* safeArea_ = nullptr;  // the ground of a safe area around a lord city; null until the node shows a tile in one
};
