#include "modules/world/map/map_panel.h"

MapPanel::MapPanel(const PanelPlace& place) : BasicPanel(place), map(getPanelRoot().add<WorldMap>()) {
  map.setName("map");
  map.onTile = handler(this, &MapPanel::onTile);
}

void MapPanel::onTile(const WorldTileInfo&) {}
