#include "modules/world/map/world_map_floor.h"

#include <fmt/format.h>

#include "component/screen/basic_component.h"
#include "component/screen/texture_manager.h"
#include "modules/world/map/map_def.h"
#include "modules/world/map/map_season.h"
#include "platform/scene/pictures.h"

namespace {

constexpr float kPieceWidth = MapDef::floorWidth * GlobalConfig::worldMapScale;
constexpr float kPieceHeight = MapDef::floorHeight * GlobalConfig::worldMapScale;
constexpr Vec2 kOffset{-132, -136};  // how far the picture's pattern is shifted against the tiles

std::string groundPicture(int background) { return fmt::format("bg/map/map_bg{}", background); }

void setPicture(Sprite& sprite, const std::string& name) {
  TextureManager::updateImageViewFile(sprite, name + TextureManager::bg_type);
}

}  // namespace

WorldMapFloor::WorldMapFloor() : layers_{&add<Node>()}, grid_(layers_[GROUND]->add<Node>()) {
  grid_.setZ(1);
  grid_.setVisible(false);
  for (int i = GROUND + 1; i < LAYERS; ++i) layers_[i] = &add<Node>();
}

void WorldMapFloor::loadBackground(int type) {
  TextureCache::preload(groundPicture(type) + TextureManager::bg_type, {});
}

void WorldMapFloor::setBackground(int type) {
  if (background_ == type) return;
  background_ = type;
  for (Piece& piece : pieces_) {
    Frame before = piece.ground.frame();
    setPicture(piece.ground, groundPicture(type));
    MapSeason::fadeFrom(before, piece.ground);
  }
}

void WorldMapFloor::setGridVisible(bool isVisible) { grid_.setVisible(isVisible); }

std::shared_ptr<Node> WorldMapFloor::copyLayout(const std::string& layout) {
  std::shared_ptr<Node>& original = layouts_[layout];
  if (!original) original = BasicComponent::load(layout);
  return original->clone();
}

WorldMapFloor::Piece& WorldMapFloor::getOrMakePiece(size_t index) {
  while (pieces_.size() <= index) {
    Piece piece{layers_[GROUND]->add<Sprite>(), grid_.add<Sprite>()};
    setPicture(piece.ground, groundPicture(background_));
    setPicture(piece.grid, "bg/map/map-alpha");
    for (Sprite* sprite : {&piece.ground, &piece.grid}) {
      sprite->setAnchor(0, 0);
      sprite->setScale(GlobalConfig::worldMapScale);
    }
    pieces_.push_back(piece);
  }
  return pieces_[index];
}

void WorldMapFloor::cover(const Rect& seen) {
  auto indexAt = [](float point, float shift, float size) { return std::floor((point - shift) / size); };
  float column = indexAt(seen.x, kOffset.x, kPieceWidth);
  float row = indexAt(seen.y, kOffset.y, kPieceHeight);
  size_t columns = size_t(indexAt(seen.right(), kOffset.x, kPieceWidth) - column) + 1;
  size_t rows = size_t(indexAt(seen.top(), kOffset.y, kPieceHeight) - row) + 1;
  Vec2 corner{column * kPieceWidth + kOffset.x, row * kPieceHeight + kOffset.y};
  if (corner == corner_ && columns == columns_ && rows == rows_) return;
  corner_ = corner;
  columns_ = columns;
  rows_ = rows;

  getOrMakePiece(columns * rows - 1);  // makes the pieces that are missing
  for (size_t i = 0; i < pieces_.size(); ++i) {
    Vec2 position = corner + Vec2{float(i % columns) * kPieceWidth, float(i / columns) * kPieceHeight};
    for (Sprite* sprite : {&pieces_[i].ground, &pieces_[i].grid}) {
      sprite->setPosition(position);
      sprite->setVisible(i < columns * rows);
    }
  }
}
