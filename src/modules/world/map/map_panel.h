// The world map's ground floor: the map itself. All other panels of the module float above it.
#pragma once
#include "component/screen/basic_panel.h"
#include "modules/world/map/world_map.h"

class MapPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "MapPanel";
  explicit MapPanel(const PanelPlace& place);

  WorldMap& getMap() const { return map; }
  void showTile(WorldTile tile) { map.showTile(tile); }
  void refreshTiles();
  void askAnew() { map.askAnew(); }
  void updateMarks() { map.updateMarks(); }
  void updateSeason() { map.updateSeason(); }
  void update() override { map.everySecond(); }
  WorldTile getCurTilePos() const { return map.getCurTilePos(); }

 private:
  void onShown(TileNode* node);
  void publishTile(const char* field, TileNode& node);
  void onTile(const WorldTileInfo& tile);  // the tile was tapped
  void onMoved();
  void onCityMoved(WorldTile to);

  WorldMap& map;
  std::optional<WorldTile> landing;  // the own city has moved there, and the map doesn't show it yet
};
