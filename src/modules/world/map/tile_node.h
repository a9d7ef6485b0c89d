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
  void show(const WorldTileInfo& info, Appears how);
  void land();  // the city on it comes down from the sky
  void park();  // hides the node until it is to show another tile
  const WorldTileInfo& info() const { return info_; }
  Node& body() const { return body_; }

  virtual void update() {}                           // every second
  virtual bool wantsNews() const { return false; }   // its state has ended: only the server knows the next one
  virtual bool covers(Vec2) const { return false; }  // whether its picture, larger than the tile, is at a screen point

 protected:
  TileNode(WorldMapFloor& floor, const std::string& layout);
  virtual void draw() = 0;

  static void setPicture(Sprite& sprite, const std::string& url);  // from an atlas
  static void setFile(Sprite& sprite, const std::string& file);
  static void setName(Sprite& plate, const std::string& name, Color color);  // fits the plate to the name
  static void setLegion(Node& row, const std::string& legion);               // of its holder; red when there is none
  static void setTime(Node& row, const std::string& time);                   // hidden without a text

  Node& label() const { return label_; }
  WorldTileInfo info_;

 private:
  TileNode(WorldMapFloor& floor, const std::shared_ptr<Node>& look);
  void showZone();
  Node& body_;
  Node& label_;
  Node& zones_;
  Sprite* zone_ = nullptr;  // the ground of a lord city's safe area
};
