#include "modules/world/map/map_panel.h"

#include "game/proxy/player/role_proxy.h"
#include "game/proxy/world/seasons_proxy.h"
#include "modules/world/map/map_info_panel.h"
#include "modules/world/map/map_module.h"

MapPanel::MapPanel(const PanelPlace& place) : BasicPanel(place), map_(getPanelRoot().add<WorldMap>()) {
  map_.setName("map");
  map_.onTile = handler(this, &MapPanel::onTile);
  map_.onMoved = handler(this, &MapPanel::onMoved);
  map_.setOnShown(handler(this, &MapPanel::onTileShown));
  listen(AppEvent::PROXY_WORLD_SHOW_TILE, &MapPanel::showTile);
  listen(AppEvent::PROXY_WORLD_TILES, &MapPanel::refreshTiles);
  listen(AppEvent::PROXY_WORLD_CHANGED, &MapPanel::askTilesAnew);
  listen(AppEvent::PROXY_BANDIT_DUNGEON_UPDATE, &MapPanel::refreshTiles);
  listen(AppEvent::TASK_TEAM_INFO_UPDATE, &MapPanel::updateMarks);
  listen(AppEvent::PROXY_SEASONS_UPDATE, &MapPanel::updateSeason);
  listen(AppEvent::PROXY_WORLD_CITY_MOVED, &MapPanel::onCityMoved);
  listen(AppEvent::PROXY_BUILDING_MOVE, &MapPanel::onCityMoved);
}

static bool isOwnCity(const WorldTileInfo& tile) {
  return tile.buildingInfo && tile.buildingInfo->playerId == proxy<RoleProxy>().getPlayerId();
}

void MapPanel::onCityMoved(WorldTile to) {
  const TileNode* there = map_.getTiles().find(to);
  if (!there || !isOwnCity(there->info())) landingTile_ = to;
  map_.follow(to);
}

// Exposes the player's own city and a camp of bandits to the guide. A city that has moved lands on its new tile.
void MapPanel::onTileShown(TileNode* node) {
  const WorldTileInfo& tile = node->info();
  if (isOwnCity(tile)) {
    exposeTile("selfBuilding", *node);
    if (landingTile_ == tile.place()) {
      landingTile_.reset();
      node->land();
    }
  }
  if (tile.banditInfo && proxy<BanditDungeonProxy>().getOneBanditPosition() == tile.place())
    exposeTile("banditDungeon", *node);
}

// When a camp is gone, the guide needs another one. Its tile hasn't changed, so it has to be exposed from here.
void MapPanel::refreshTiles() {
  map_.refreshTiles();
  std::optional<WorldTile> camp = proxy<BanditDungeonProxy>().getOneBanditPosition();
  if (!camp) return;
  if (TileNode* node = map_.getTiles().find(*camp)) onTileShown(node);
}

void MapPanel::exposeTile(const char* field, TileNode& node) {
  Taps::wire(node.body(), handler(this, [this, &node] { onTile(node.info()); }));
  node.body().setTouchEnabled(false);  // only the guide presses it: fingers belong to the map
  exposeToGuide(field, node.body());
}

void MapPanel::onTile(const WorldTileInfo& tile) { module<MapModule>().actions.onTile(tile); }

void MapPanel::onMoved() {
  module().callIfShown(&MapInfoPanel::onMapMoved);
  module().callIfShown(&MapInfoPanel::showPos, map_.getCurTilePos());
}
