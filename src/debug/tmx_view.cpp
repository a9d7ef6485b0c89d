#include "debug/tmx_view.h"

#include "platform/scene/pictures.h"

TmxView::TmxView(TmxMap map) : map_(std::move(map)) {
  setSize(map_.size());
  for (size_t layer = 0; layer < map_.layers.size(); ++layer) {
    sprites_.emplace_back(map_.layers[layer].gids.size());
    for (size_t tile = 0; tile < sprites_[layer].size(); ++tile) updateSprite({layer, tile});
  }

  for (const TmxMap::Group& group : map_.groups) {
    for (const TmxObject& object : group.objects) {
      Frame frame = picture(object.gid);
      if (!frame) continue;
      Sprite& sprite = add<Sprite>(frame);
      sprite.setSize(object.area.width, object.area.height);
      sprite.setPosition(object.area.x + object.area.width / 2, object.area.y + object.area.height / 2);
    }
  }
}

TilePlace TmxView::placeAt(Vec2 position) const {
  const float column = std::floor(position.x / map_.tile.width);
  const float row = std::floor((height() - position.y) / map_.tile.height);
  return {int(column), int(row)};
}

std::optional<TmxView::Slot> TmxView::slotAt(std::string_view layerName, TilePlace place) const {
  const bool isInside = place.column >= 0 && place.column < map_.columns && place.row >= 0 && place.row < map_.rows;
  auto layer = std::ranges::find(map_.layers, layerName, &TmxMap::Layer::name);
  if (!isInside || layer == map_.layers.end()) return {};
  return Slot{size_t(layer - map_.layers.begin()), size_t(place.row * map_.columns + place.column)};
}

Sprite* TmxView::tile(std::string_view layerName, TilePlace place) const {
  const auto slot = slotAt(layerName, place);
  return slot ? sprites_[slot->layer][slot->tile] : nullptr;
}

int TmxView::gid(std::string_view layerName, TilePlace place) const {
  const auto slot = slotAt(layerName, place);
  return slot ? map_.layers[slot->layer].gids[slot->tile] : 0;
}

void TmxView::setGid(std::string_view layerName, TilePlace place, int gid) {
  const auto slot = slotAt(layerName, place);
  if (!slot) return;
  map_.layers[slot->layer].gids[slot->tile] = gid;
  updateSprite(*slot);
}

void TmxView::updateSprite(Slot slot) {
  Frame frame = picture(map_.layers[slot.layer].gids[slot.tile]);
  Sprite*& sprite = sprites_[slot.layer][slot.tile];
  if (frame && !sprite) {
    const int behindObjects = int(slot.layer) - int(map_.layers.size());
    sprite = &addChild(std::make_shared<Sprite>(), behindObjects);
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
  auto ownPicture = set->pictures.find(id);
  if (ownPicture != set->pictures.end()) return Pictures::find(ownPicture->second);

  Frame whole = Pictures::find(set->picture);
  if (!whole || !set->columns) return {};
  const auto [width, height] = map_.tile;
  const Rect tile{float(id % set->columns) * width, float(id / set->columns) * height, width, height};
  return {whole.texture, whole.pixelsOf(tile), map_.tile};
}
