// The world map's ground floor: the map itself. All other panels of the module float above it.
#pragma once
#include "component/screen/basic_panel.h"
#include "modules/world/map/world_map.h"

class MapPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "MapPanel";
  explicit MapPanel(const PanelPlace& place);

  WorldMap& getMap() const { return map_; }
  void showTile(WorldTile tile) { map_.showTile(tile); }
  void refreshTiles();
  void askTilesAnew() { map_.askTilesAnew(); }
  void updateMarks() { map_.updateMarks(); }  // the marks show where the player's teams go
  void updateSeason() { map_.updateSeason(); }
  void update() override { map_.everySecond(); }
  WorldTile getCurTilePos() const { return map_.getCurTilePos(); }

 private:
  void onTileShown(TileNode* node);
  void exposeTile(const char* field, TileNode& node);  // to the guide
  void onTile(const WorldTileInfo& tile);              // the tile was tapped
  void onMoved();
  // The player's own city has moved. This is called twice if he has moved it himself.
  void onCityMoved(WorldTile to);

  WorldMap& map_;
  std::optional<WorldTile> landingTile_;  // where the own city has moved to, until the map shows it there
};
