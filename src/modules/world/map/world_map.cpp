#include "modules/world/map/world_map.h"

#include "component/screen/tap.h"
#include "game/proxy/player/role_proxy.h"
#include "game/say.h"
#include "modules/world/map/map_def.h"
#include "modules/world/map/map_season.h"
#include "platform/core/clock.h"
#include "platform/scene/action.h"
#include "platform/scene/screen.h"

namespace {

constexpr float kOpeningZoom = 0.5f;                      // the map zooms in from here to 1
constexpr float kOpeningTime = 0.7f, kFollowTime = 0.4f;  // s
constexpr int kEdgeText = 315;                            // 这里是世界的尽头
constexpr double kEdgeNoticePause = 1;                    // s between two notices
constexpr int kGlideTag = 1;                              // tags the map's own movements, which a finger stops

bool isInside(Vec2 centre) {
  WorldTile tile = MapDef::screenToWorldTile(centre);
  return WorldLayout::isInside(tile.x, tile.y);
}

}  // namespace

WorldMap::WorldMap()
    : DragMap(TwoFingers::MOVE), floor_(add<WorldMapFloor>()), tiles_(floor_), marches_(floor_), sky_(add<MapSky>()) {
  updateSeason();
  onHeld = handler(&floor_, &WorldMapFloor::setGridVisible);
}

void WorldMap::onEnter() {
  DragMap::onEnter();
  setScale(1);  // with DragMap's scale a tall screen would show only a narrow strip of the world
  setSize(Screen::layoutSize());
  sky_.setSize(Screen::layoutSize());
  startUpdates();
  setUpdatesOnBeat(true);     // 20 times a second are enough for drawing armies
  if (askedTile_) refresh();  // until it is opened, the map has no place to show
}

void WorldMap::open() {
  stopActions();
  auto show = [this](float zoom) {
    zoom_ = zoom;
    refresh();
  };

  zoom_ = kOpeningZoom;
  askedTile_.reset();
  updateSeason();  // it may have changed while the map was closed
  showTile(proxy<WorldProxy>().getLastMoveTile().value_or(proxy<RoleProxy>().getWorldTilePos()));
  marches_.updateMarks();
  run(act::change(kOpeningTime, kOpeningZoom, 1, handler(this, show)));
}

void WorldMap::showTile(WorldTile tile) {
  constexpr int last = WorldLayout::size - 1;
  stopMoving();
  moveTo(MapDef::worldTileToScreen(std::clamp(tile.x, 0, last), std::clamp(tile.y, 0, last)));
}

void WorldMap::follow(WorldTile tile) {
  Vec2 from = centre_;
  Vec2 to = MapDef::worldTileToScreen(tile.x, tile.y);
  if (!getSeen().contains(to)) return showTile(tile);

  stopMoving();
  auto step = [this, from, to](float part) { moveTo(from + (to - from) * part); };
  run(act::ease(act::Curve::SineInOut, act::change(kFollowTime, 0, 1, handler(this, step))), kGlideTag);
}

// Armies need no drawing while another screen covers the map.
void WorldMap::update(float) {
  if (isShown()) marches_.draw(getSeen());
}

WorldTile WorldMap::getCurTilePos() const { return MapDef::screenToWorldTile(centre_); }

Rect WorldMap::getSeen() const {
  Size seen{width() / zoom_, height() / zoom_};
  return {centre_.x - seen.width / 2, centre_.y - seen.height / 2, seen.width, seen.height};
}

void WorldMap::refresh() {
  if (!isRunning()) return;
  floor_.setScale(zoom_);
  floor_.setPosition(middle() - centre_ * zoom_);
  floor_.cover(getSeen());
  tiles_.layTiles(getSeen());
}

// An answer of the server covers only the surroundings of a place. It is asked again when the player has left them.
void WorldMap::askTilesIfFar() {
  WorldTile tile = getCurTilePos();
  bool isNear = askedTile_ && std::abs(tile.x - askedTile_->x) < GlobalConfig::TileMoveX &&
                std::abs(tile.y - askedTile_->y) < GlobalConfig::TileMoveY;
  if (isNear) return;

  askedTile_ = tile;
  proxy<WorldProxy>().requestTiles(tile);

  constexpr int step = GlobalConfig::TileDT + 1;
  constexpr int last = WorldLayout::size - 1;
  tilesToAsk_ = {{std::min(tile.x + step, last), std::min(tile.y + step, last)},
                 {std::max(tile.x - step, 0), std::max(tile.y - step, 0)}};
}

// A screen shows more than one answer covers. Once the middle is known, the upper and lower ends are asked for.
void WorldMap::refreshTiles() {
  tiles_.refresh();
  if (tilesToAsk_.empty()) return;
  proxy<WorldProxy>().requestTiles(tilesToAsk_.back());
  tilesToAsk_.pop_back();
}

void WorldMap::askTilesAnew() {
  askedTile_.reset();
  askTilesIfFar();
}

void WorldMap::updateSeason() {
  floor_.setBackground(MapSeason::background());
  tiles_.redraw(WorldTileType::Empty);
  sky_.show(MapSeason::weatherSeason());
}

// ---- fingers

bool WorldMap::stopMoving() { return stopActions(kGlideTag); }

bool WorldMap::moveTo(Vec2 centre) {
  if (!isInside(centre)) return false;

  centre_ = centre;
  proxy<WorldProxy>().setLastMoveTile(getCurTilePos());
  refresh();
  askTilesIfFar();
  onMoved();
  return true;
}

float WorldMap::floorPerUnit() const { return 1 / floor_.worldTransform().a; }

void WorldMap::drag(Vec2 by) {
  const bool hasMoved = moveTo(centre_ - by * floorPerUnit());
  if (hasMoved || Clock::seconds() - edgeNoticeAt_ < kEdgeNoticePause) return;
  edgeNoticeAt_ = Clock::seconds();
  say(kEdgeText);
}

Vec2 WorldMap::glide(Vec2 distance) {
  const Vec2 from = centre_;
  const Vec2 floorDistance = distance * floorPerUnit();
  auto step = [this, from, floorDistance](float part) {
    const bool hasMoved = moveTo(from - floorDistance * part);
    if (!hasMoved) stopActions(kGlideTag);
  };
  run(act::ease(act::Curve::PowerOut, act::change(glideTime, 0, 1, handler(this, step))), kGlideTag);
  return distance;  // how far it goes, unless the edge of the world stops it
}

void WorldMap::tap(Vec2 at) {
  WorldTile tile = MapDef::screenToWorldTile(floor_.toLocal(at));
  if (const TileNode* large = tiles_.covering(at)) tile = large->info().place();
  if (!WorldLayout::isInside(tile.x, tile.y)) return say(kEdgeText);

  const WorldTileInfo& info = proxy<WorldProxy>().tile(tile);
  // A tap on an empty tile asks whether to move the city there. If the tile has only just come under the finger, the
  // player can't have meant that.
  if (!wasTargetSeen() && info.tileType == WorldTileType::Empty) return;

  Taps::noteTap();
  onTile(info);
}
