#include "modules/world/map/tile_node.h"

#include <fmt/format.h>

#include "component/screen/effects.h"
#include "component/screen/texture_manager.h"
#include "framework/color_utils.h"
#include "game/modules/world.h"
#include "game/text_words.h"
#include "modules/world/map/map_def.h"
#include "platform/scene/action.h"
#include "platform/scene/text.h"

namespace {

// The pictures stay loaded while the map is open, whichever screen is in front.
constexpr std::string_view kOwner = Modules::MapModule.name;
constexpr int kFadeTag = 1;
constexpr float kFadeTime = 0.5f;
constexpr int kNobodyText = 471022;  // 无人占领

Node& moved(Node& part, Node& layer) {
  part.moveTo(layer, 0);
  return part;
}

void appear(Node& node, TileNode::Appears how) {
  const bool fadesIn = how == TileNode::Appears::GENTLY;
  node.stopActions(kFadeTag);
  node.setScale(1);
  node.setOpacity(fadesIn ? 0 : 255);
  if (fadesIn) node.run(act::fadeTo(kFadeTime, 255), kFadeTag);
}

}  // namespace

TileNode::TileNode(WorldMapFloor& floor, const std::string& layout) : TileNode(floor, floor.look(layout)) {}
TileNode::TileNode(WorldMapFloor& floor, const std::shared_ptr<Node>& look)
    : body_(moved(look->find("body"), floor.layer(WorldMapFloor::NODES))),
      label_(moved(look->find("label"), floor.layer(WorldMapFloor::NAMES))),
      zones_(floor.layer(WorldMapFloor::SAFE_RANGE)) {}

TileNode::~TileNode() {
  body_.removeFromParent();
  label_.removeFromParent();
  if (zone_) zone_->removeFromParent();
}

void TileNode::show(const WorldTileInfo& info, Appears how) {
  constexpr int frontZ = 2 * WorldLayout::size;
  info_ = info;
  draw();
  showZone();

  Vec2 at = MapDef::worldTileToScreen(info.x, info.y);
  for (Node* part : {&body_, &label_}) {
    part->setPosition(at);
    part->setVisible(true);
    appear(*part, how);
  }

  body_.setZ(info.tileType == WorldTileType::Empty ? 0 : frontZ - info.x - info.y);  // what stands nearer covers it
}

void TileNode::land() {
  constexpr float height = 460, fall = 0.45f, give = 0.08f, rise = 0.3f;
  Vec2 ground = body_.position();
  appear(body_, Appears::AT_ONCE);
  body_.setPosition(ground + Vec2{0, height});

  auto dust = [this] { Effects::play("shared/landing", body_, {.once = true}, kOwner); };
  body_.run(act::sequence(act::ease(act::Curve::PowerIn, act::moveTo(fall, ground)), act::call(handler(&body_, dust)),
                          act::scaleTo(give, 1.1f, 0.82f), act::ease(act::Curve::BackOut, act::scaleTo(rise, 1))),
            kFadeTag);

  appear(label_, Appears::AT_ONCE);
  label_.setOpacity(0);
  label_.run(act::sequence(act::delay(fall + give), act::fadeIn(kFadeTime)), kFadeTag);
}

void TileNode::park() {
  body_.setVisible(false);
  label_.setVisible(false);
  if (zone_) zone_->setVisible(false);
}

void TileNode::showZone() {
  int piece = WorldLayout::getSafeNodeType(info_.x, info_.y);
  if (zone_) zone_->setVisible(piece != 0);
  if (piece == 0) return;

  if (!zone_) {
    zone_ = &zones_.add<Sprite>();
    zone_->setScale(GlobalConfig::worldMapScale);
  }

  setPicture(*zone_, fmt::format("images/mapIcon/safe{}.png", piece));
  zone_->setPosition(MapDef::worldTileToScreen(info_.x, info_.y));
}

void TileNode::setPicture(Sprite& sprite, const std::string& url) {
  TextureManager::updateImageView(sprite, url, TextureManager::missingImage, kOwner);
}

void TileNode::setFile(Sprite& sprite, const std::string& file) {
  TextureManager::updateImageViewFile(sprite, file, kOwner);
}

void TileNode::setName(Sprite& plate, const std::string& name, Color color) {
  constexpr float room = 25, height = 27;
  Text& txt = plate.find("txt");
  txt.setText(name);
  txt.setColor(color);
  plate.setSize(txt.width() + room, height);
  txt.setPosition(plate.width() / 2, height / 2);
}

void TileNode::setLegion(Node& row, const std::string& legion) {
  Text& txt = row.find("txt");
  txt.setText(legion.empty() ? TextWords::get(kNobodyText) : legion);
  txt.setColor(legion.empty() ? ColorUtils::wordRedColor : ColorUtils::wordBlueColor);
}

void TileNode::setTime(Node& row, const std::string& time) {
  row.setVisible(!time.empty());
  Text& txt = row.find("txt");
  txt.setText(time);
}
