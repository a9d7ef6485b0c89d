#include "modules/world/map/tile_node.h"

#include <fmt/format.h>

#include "component/screen/effects.h"
#include "component/screen/texture_manager.h"
#include "framework/color_utils.h"
#include "game/text_words.h"
#include "modules/world/map/map_def.h"
#include "platform/scene/action.h"
#include "platform/scene/text.h"

namespace {

constexpr int kFadeTag = 1;
constexpr float kFadeTime = 0.5f;
constexpr int kNobodyText = 471022;  // 无人占领

Node& movedTo(Node& part, Node& layer) {
  part.moveTo(layer, 0);
  return part;
}

void appear(Node& node, TileNode::Appears appears) {
  const bool fadesIn = appears == TileNode::Appears::GENTLY;
  node.stopActions(kFadeTag);
  node.setScale(1);
  node.setOpacity(fadesIn ? 0 : 255);
  if (fadesIn) node.run(act::fadeTo(kFadeTime, 255), kFadeTag);
}

}  // namespace

TileNode::TileNode(WorldMapFloor& floor, const std::string& layout) : TileNode(floor, floor.copyLayout(layout)) {}
TileNode::TileNode(WorldMapFloor& floor, const std::shared_ptr<Node>& layout)
    : body_(movedTo(layout->find("body"), floor.layer(WorldMapFloor::NODES))),
      label_(movedTo(layout->find("label"), floor.layer(WorldMapFloor::NAMES))),
      safeAreaLayer_(floor.layer(WorldMapFloor::SAFE_RANGE)) {}

TileNode::~TileNode() {
  body_.removeFromParent();
  label_.removeFromParent();
  if (safeArea_) safeArea_->removeFromParent();
}

void TileNode::show(const WorldTileInfo& info, Appears appears) {
  constexpr int frontZ = 2 * WorldLayout::size;
  info_ = info;
  draw();
  showSafeArea();

  Vec2 position = MapDef::worldTileToScreen(info.x, info.y);
  for (Node* part : {&body_, &label_}) {
    part->setPosition(position);
    part->setVisible(true);
    appear(*part, appears);
  }

  body_.setZ(info.tileType == WorldTileType::Empty ? 0 : frontZ - info.x - info.y);  // what stands nearer covers it
}

void TileNode::land() {
  constexpr float height = 460, fall = 0.45f, give = 0.08f, rise = 0.3f;
  Vec2 ground = body_.position();
  appear(body_, Appears::AT_ONCE);
  body_.setPosition(ground + Vec2{0, height});

  auto dust = [this] { Effects::play("shared/landing", body_, {.once = true}); };
  auto comeDown = act::ease(act::Curve::PowerIn, act::moveTo(fall, ground));
  auto spring = act::ease(act::Curve::BackOut, act::scaleTo(rise, 1));
  body_.run(act::sequence(std::move(comeDown), act::call(handler(&body_, dust)), act::scaleTo(give, 1.1f, 0.82f),
                          std::move(spring)),
            kFadeTag);

  appear(label_, Appears::AT_ONCE);
  label_.setOpacity(0);
  label_.run(act::sequence(act::delay(fall + give), act::fadeIn(kFadeTime)), kFadeTag);
}

void TileNode::hide() {
  body_.setVisible(false);
  label_.setVisible(false);
  if (safeArea_) safeArea_->setVisible(false);
}

void TileNode::showSafeArea() {
  int piece = WorldLayout::getSafeNodeType(info_.x, info_.y);
  if (safeArea_) safeArea_->setVisible(piece != 0);
  if (piece == 0) return;

  if (!safeArea_) {
    safeArea_ = &safeAreaLayer_.add<Sprite>();
    safeArea_->setScale(GlobalConfig::worldMapScale);
  }

  TextureManager::updateImageView(*safeArea_, fmt::format("images/mapIcon/safe{}.png", piece));
  safeArea_->setPosition(MapDef::worldTileToScreen(info_.x, info_.y));
}

void TileNode::setName(Sprite& plate, const std::string& name, Color color) {
  constexpr float padding = 25, height = 27;
  Text& txt = plate.find("txt");
  txt.setText(name);
  txt.setColor(color);
  plate.setSize(txt.width() + padding, height);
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
