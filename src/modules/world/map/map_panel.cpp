#include "modules/world/map/map_panel.h"

#include "modules/world/map/map_info_panel.h"
#include "modules/world/map/map_module.h"

MapPanel::MapPanel(const PanelPlace& place) : BasicPanel(place), map(getPanelRoot().add<WorldMap>()) {
  map.setName("map");
  map.onTile = handler(this, &MapPanel::onTile);
  map.onMoved = handler(this, &MapPanel::onMoved);
}

void MapPanel::onTile(const WorldTileInfo& tile) { module<MapModule>().actions.onTile(tile); }
void MapPanel::onMoved() { module().call(&MapInfoPanel::setWayDir, map.getCentre()); }
