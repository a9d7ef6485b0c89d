// The world under the player's finger: the part around a centre, of which each frame draws what is seen.
//
//   map.showTile({120, 45});           puts a place into the middle
//   map.onMoved = handler(this, ...)   tells of each move; getCentre() and getCurTilePos() say where to
//   map.onTile = handler(this, ...)    gets each tile that is tapped
#pragma once
#include "component/widget/drag_map.h"
#include "game/proxy/world/world_proxy.h"
#include "modules/world/map/map_sky.h"
#include "modules/world/map/map_tiles.h"
#include "modules/world/map/march_lines.h"

class WorldMap : public DragMap {
 public:
  WorldMap();

  void open();  // zooms in to where the player left the map, or to his city
  void showTile(WorldTile tile);
  void follow(WorldTile tile);  // like showTile(), but glides there if the tile is in view

  WorldTile getCurTilePos() const;            // the tile in the middle of the view
  Vec2 getCentre() const { return centre_; }  // in points of the floor, see MapDef
  Rect getSeen() const;                       // in points of the floor, too
  WorldMapFloor& getFloor() const { return floor_; }
  const MapTiles& getTiles() const { return tiles_; }
  const MarchLines& getMarches() const { return marches_; }

  void refreshTiles();  // has to be called when the server has sent tiles
  void askTilesAnew();  // has to be called when what the server has sent of the view is out of date
  void updateMarks() { marches_.updateMarks(); }
  void updateSeason();
  void everySecond() { tiles_.update(); }

  void setOnShown(const Handler<void(TileNode*)>& onShown) { tiles_.onShown = onShown; }  // see MapTiles
  Handler<void()> onMoved;
  Handler<void(const WorldTileInfo&)> onTile;

 private:
  void onEnter() override;
  void update(float) override;
  bool stopMoving() override;
  void drag(Vec2 by) override;
  Vec2 glide(Vec2 distance) override;
  void tap(Vec2 at) override;
  bool moveTo(Vec2 centre);    // false: the place is beyond the edge of the world, and the map stays
  float floorPerUnit() const;  // how many points of the floor a unit of the screen shows
  void refresh();
  void askTilesIfFar();

  WorldMapFloor& floor_;
  MapTiles tiles_;
  MarchLines marches_;
  MapSky& sky_;
  Vec2 centre_;
  float zoom_ = 1;
  std::optional<WorldTile> askedTile_;  // the place whose surroundings the server was asked for last
  std::vector<WorldTile> tilesToAsk_;   // the places that are asked for after its answer
  double edgeNoticeAt_ = -1e9;          // in Clock::seconds(): when the player was last told that the world ends there
};
