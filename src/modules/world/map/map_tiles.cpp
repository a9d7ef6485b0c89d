#include "modules/world/map/map_tiles.h"

#include "framework/look_up.h"
#include "game/proxy/player/role_proxy.h"
#include "modules/world/map/map_def.h"
#include "platform/core/clock.h"

namespace {

// How far the picture and the name of a tile reach beyond its middle. Tiles within that distance of the view are shown.
constexpr float kReachAside = 150, kReachUp = 200, kReachDown = 120;
constexpr double kNewsPause = 5;  // s between two requests for the next state of a tile, when its last one has ended

using Appears = TileNode::Appears;

}  // namespace

MapTiles::MapTiles(WorldMapFloor& floor) : floor_(floor) {}

void MapTiles::layTiles(const Rect& seen) {
  constexpr Vec2 origin = MapDef::worldTileToScreen(0, 0);
  constexpr float columnWidth = MapDef::tileWidth / 2;
  constexpr float rowHeight = MapDef::tileHeight / 2;
  Window window{int(std::ceil((seen.x - kReachAside - origin.x) / columnWidth)),
                int(std::floor((seen.right() + kReachAside - origin.x) / columnWidth)),
                int(std::ceil((seen.y - kReachUp - origin.y) / rowHeight)),
                int(std::floor((seen.top() + kReachDown - origin.y) / rowHeight))};
  if (window == window_) return;

  const Window before = window_;
  window_ = window;
  for (auto it = nodes_.begin(); it != nodes_.end();) {
    if (window.holds(it->first)) {
      ++it;
    } else {
      setAside(std::move(it->second));
      it = nodes_.erase(it);
    }
  }

  for (int row = window.bottom; row <= window.top; ++row) {
    const int first = window.left + ((window.left ^ row) & 1);  // a row has a tile in every second column only
    for (int column = first; column <= window.right; column += 2) {
      WorldTile tile{(row + column) / 2, (row - column) / 2};
      if (!before.holds(tile)) show(tile, Appears::AT_ONCE);
    }
  }
}

void MapTiles::show(WorldTile tile, Appears appears) {
  WorldTileInfo info = proxy<WorldProxy>().tile(tile);
  std::unique_ptr<TileNode>& node = nodes_[tile];
  if (node && node->info() == info) return;

  bool isNewKind = !node || node->info().tileType != info.tileType;
  if (node && isNewKind) setAside(std::move(node));
  auto& spareNodes = spareNodes_[info.tileType];
  if (!node && !spareNodes.empty()) {
    node = std::move(spareNodes.back());
    spareNodes.pop_back();
  }
  if (!node) node = TileNode::make(info.tileType, floor_);

  node->show(info, isNewKind ? appears : Appears::AT_ONCE);
  onShown(node.get());
}

void MapTiles::setAside(std::unique_ptr<TileNode> node) {
  node->hide();
  spareNodes_[node->info().tileType].push_back(std::move(node));
}

void MapTiles::refresh() {
  const std::string& legion = proxy<RoleProxy>().getLegionName();
  if (legion_ != legion) {
    legion_ = legion;
    redraw(WorldTileType::Building);
  }
  for (const auto& [tile, node] : nodes_) show(tile, Appears::GENTLY);
}

void MapTiles::redraw(WorldTileType kind) {
  for (auto& [tile, node] : nodes_)
    if (node->info().tileType == kind) node->show(node->info(), Appears::AT_ONCE);
}

// The server is asked about one tile at a time. The tiles take turns, since for some it may have no news for long.
void MapTiles::update() {
  std::optional<WorldTile> first, next;
  for (auto& [tile, node] : nodes_) {
    node->update();
    if (!node->wantsNews()) continue;
    if (!first) first = tile;
    if (!next && tile > askedFor_) next = tile;
  }

  if (!first || Clock::seconds() - askedAt_ < kNewsPause) return;
  askedAt_ = Clock::seconds();
  askedFor_ = next.value_or(*first);
  proxy<WorldProxy>().requestTiles(askedFor_);
}

TileNode* MapTiles::find(WorldTile tile) const { return lookUpOrEmpty(nodes_, tile).get(); }

TileNode* MapTiles::covering(Vec2 position) const {
  for (const auto& [tile, node] : nodes_)
    if (node->covers(position)) return node.get();
  return nullptr;
}
