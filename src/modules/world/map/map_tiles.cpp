#include "modules/world/map/map_tiles.h"

#include "game/proxy/player/role_proxy.h"
#include "modules/world/map/map_def.h"
#include "platform/core/clock.h"

namespace {

// How far the picture and the name of a tile reach beyond its middle. Tiles within that distance of the view are laid.
constexpr float kReachAside = 150, kReachUp = 200, kReachDown = 120;
constexpr double kNewsPause = 5;  // s between two requests for the next state of a tile, when its last one has ended

using Appears = TileNode::Appears;

}  // namespace

MapTiles::MapTiles(WorldMapFloor& floor) : floor_(floor) {}

void MapTiles::lay(const Rect& seen) {
  constexpr Vec2 origin = MapDef::worldTileToScreen(0, 0);
  constexpr float columnWidth = MapDef::tileWidth / 2;
  constexpr float rowHeight = MapDef::tileHeight / 2;
  Window window{int(std::ceil((seen.x - kReachAside - origin.x) / columnWidth)),
                int(std::floor((seen.right() + kReachAside - origin.x) / columnWidth)),
                int(std::ceil((seen.y - kReachUp - origin.y) / rowHeight)),
                int(std::floor((seen.top() + kReachDown - origin.y) / rowHeight))};
  if (window == window_) return;

  Window before = std::exchange(window_, window);
  for (auto it = laid_.begin(); it != laid_.end();) {
    if (window.holds(it->first)) {
      ++it;
    } else {
      park(std::move(it->second));
      it = laid_.erase(it);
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

void MapTiles::show(WorldTile at, Appears how) {
  WorldTileInfo info = proxy<WorldProxy>().tile(at.x, at.y);
  std::unique_ptr<TileNode>& node = laid_[at];
  if (node && node->info() == info) return;

  bool isOther = !node || node->info().tileType != info.tileType;
  if (node && isOther) park(std::move(node));
  if (auto& parked = parked_[info.tileType]; !node && !parked.empty()) {
    node = std::move(parked.back());
    parked.pop_back();
  }
  if (!node) node = TileNode::make(info.tileType, floor_);

  node->show(info, isOther ? how : Appears::AT_ONCE);
  onShown(node.get());
}

void MapTiles::park(std::unique_ptr<TileNode> node) {
  node->park();
  parked_[node->info().tileType].push_back(std::move(node));
}

void MapTiles::refresh() {
  const std::string& legion = proxy<RoleProxy>().getLegionName();
  if (legion_ != legion) {
    legion_ = legion;
    redraw(WorldTileType::Building);
  }
  for (const auto& [tile, node] : laid_) show(tile, Appears::GENTLY);
}

void MapTiles::redraw(WorldTileType kind) {
  for (auto& [tile, node] : laid_)
    if (node->info().tileType == kind) node->show(node->info(), Appears::AT_ONCE);
}

// The server is asked about one tile at a time. The tiles take turns: of some there may be no news for long.
void MapTiles::update() {
  std::optional<WorldTile> first, next;
  for (auto& [tile, node] : laid_) {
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

TileNode* MapTiles::find(WorldTile tile) const {
  auto found = laid_.find(tile);
  return found == laid_.end() ? nullptr : found->second.get();
}

TileNode* MapTiles::covering(Vec2 at) const {
  for (const auto& [tile, node] : laid_)
    if (node->covers(at)) return node.get();
  return nullptr;
}
