#include "debug/tmx_view.h"

#include "platform/scene/pictures.h"

TmxView::TmxView(TmxMap map) : map_(std::move(map)) {
  setSize(map_.size());
  for (size_t layer = 0; layer < map_.layers.size(); ++layer) {
    sprites_.emplace_back(map_.layers[layer].gids.size());
    for (size_t tile = 0; tile < sprites_[layer].size(); ++tile) show({layer, tile});
  }

  for (const TmxMap::Objects& group : map_.groups) {
    for (const TmxObject& object : group.all) {
      Frame shown = picture(object.gid);
      if (!shown) continue;
      Sprite& sprite = add<Sprite>(shown);
      sprite.setSize(object.area.width, object.area.height);
      sprite.setPosition(object.area.x + object.area.width / 2, object.area.y + object.area.height / 2);
    }
  }
}

TilePlace TmxView::placeAt(Vec2 inside) const {
  return {int(std::floor(inside.x / map_.tile.width)), int(std::floor((height() - inside.y) / map_.tile.height))};
}

std::optional<TmxView::Slot> TmxView::slotAt(std::string_view name, TilePlace at) const {
  const bool isInside = at.column >= 0 && at.column < map_.columns && at.row >= 0 && at.row < map_.rows;
  auto layer = std::ranges::find(map_.layers, name, &TmxMap::Layer::name);
  if (!isInside || layer == map_.layers.end()) return {};
  return Slot{size_t(layer - map_.layers.begin()), size_t(at.row * map_.columns + at.column)};
}

Sprite* TmxView::tile(std::string_view layer, TilePlace at) const {
  const auto slot = slotAt(layer, at);
  return slot ? sprites_[slot->layer][slot->tile] : nullptr;
}

int TmxView::gid(std::string_view layer, TilePlace at) const {
  const auto slot = slotAt(layer, at);
  return slot ? map_.layers[slot->layer].gids[slot->tile] : 0;
}

void TmxView::setGid(std::string_view layer, TilePlace at, int gid) {
  const auto slot = slotAt(layer, at);
  if (!slot) return;
  map_.layers[slot->layer].gids[slot->tile] = gid;
  show(*slot);
}

void TmxView::show(Slot slot) {
  Frame frame = picture(map_.layers[slot.layer].gids[slot.tile]);
  Sprite*& sprite = sprites_[slot.layer][slot.tile];
  if (frame && !sprite) {
    sprite = &addChild(std::make_shared<Sprite>(), int(slot.layer) - int(map_.layers.size()));  // behind the objects
    sprite->setSize(map_.tile);
    int column = int(slot.tile) % map_.columns;
    int row = int(slot.tile) / map_.columns;
    sprite->setPosition((float(column) + 0.5f) * map_.tile.width, height() - (float(row) + 0.5f) * map_.tile.height);
  }

  if (!sprite) return;
  sprite->setVisible(bool(frame));
  if (frame) sprite->setFrame(frame);
}

Frame TmxView::picture(int gid) const {
  const TmxTileSet* set = gid ? map_.tileSetOf(gid) : nullptr;
  if (!set) return {};
  const int id = gid - set->firstGid;
  if (auto own = set->pictures.find(id); own != set->pictures.end()) return Pictures::find(own->second);

  Frame whole = Pictures::find(set->picture);
  if (!whole || !set->columns) return {};

  float pixelsPerUnit = whole.pixels.width / (whole.size.width + 2 * whole.margin);
  Vec2 at{float(id % set->columns) * map_.tile.width, float(id / set->columns) * map_.tile.height};
  whole.pixels = {whole.pixels.x + (whole.margin + at.x) * pixelsPerUnit,
                  whole.pixels.y + (whole.margin + at.y) * pixelsPerUnit, map_.tile.width * pixelsPerUnit,
                  map_.tile.height * pixelsPerUnit};
  whole.size = map_.tile;
  whole.margin = 0;
  return whole;
}
