#include "modules/war/campaign/stage_map.h"

#include <fmt/format.h>

#include "component/screen/effects.h"
#include "component/screen/texture_manager.h"
#include "platform/scene/text.h"

namespace {
constexpr int kMarkerZ = 1000, kFogZ = 100;

struct Fog {
  Node& city;
  std::weak_ptr<Node> effect = {};
};
}  // namespace

// A taller screen sees the same piece of land, larger. The towns grow only a little with it.
StageMap::StageMap(Node& place) : BasicComponent(place), view_(place.as<ScrollView>()) {
  float scale = view_.height() / world_.height();
  world_.setScale(scale);
  view_.setInnerSize({world_.width() * scale, view_.height()});
  for (auto& child : world_.children())
    if (child->name().starts_with("city")) child->setScale((1 + scale) / 2 / scale);

  marker_ = &Effects::play("rgb-fight-knife", world_);
  marker_->setZ(kMarkerZ);
  marker_->setPlaying(false);
}

void StageMap::setGround(int number) {
  if (ground_ == number) return;
  ground_ = number;
  for (int half : {1, 2}) {
    Sprite& ground = world_.find("ground" + std::to_string(half));
    Size size = ground.size();
    TextureManager::updateImageViewFile(ground, fmt::format("bg/dungeon/{}/dungeon_bg{}.jpg", number, half));
    ground.setSize(size);
  }
}

void StageMap::write(Node& city, std::string_view name, int badge) {
  city.find<Text>("plate/name").setText(name);
  Sprite& icon = city.find("plate/nameIcon");
  icon.setVisible(badge == 1 || badge == 2);
  if (icon.isVisible()) TextureManager::updateImageView(icon, fmt::format("images/newGui1/Icon_dungeon{}.png", badge));
}

// Fog is an effect that stands still until it lifts, and goes when it has lifted.
void StageMap::setFog(Node& city, bool on) {
  std::weak_ptr<Node>& fog = city.getOrAttach<Fog>().effect;
  auto effect = std::static_pointer_cast<Effect>(fog.lock());
  if (on && !effect) {
    Effect& made = Effects::play("rgb-zhanzheng-miwu", city, {.once = true});
    made.setPosition(city.width() / 2, city.height() / 2);
    made.setZ(kFogZ);
    made.pauseAll();
    fog = made.weak_from_this();
  } else if (!on && effect) {
    effect->resumeAll();
    fog.reset();
  }
}

void StageMap::point(Node* city) {
  marker_->setPlaying(city);
  if (!city) return;
  constexpr float aboveMiddle = 12;
  marker_->setPosition(city->position() + Vec2{0, aboveMiddle * city->scale()});
}

bool StageMap::isPointing() const { return marker_->isVisible(); }

void StageMap::jumpTo(float percent) {
  if (shown_ == percent) return;
  shown_ = percent;
  view_.jumpTo(percent);
}

float StageMap::nearestShowing(const Node& city, float percent) const {
  constexpr float halfTown = 120, whole = 100;
  float way = view_.inner().width() - view_.width();
  float x = city.x() * world_.scaleX();
  if (way <= 0) return percent;

  float first = whole * (x + halfTown - view_.width()) / way;
  float last = whole * (x - halfTown) / way;
  return std::clamp(std::clamp(percent, first, last), 0.f, whole);
}

void StageMap::jumpToStart() {
  constexpr float besideMarker = 100, whole = 100;
  float target = isPointing() ? marker_->x() * world_.scaleX() : 0;
  float beyond = target + besideMarker - view_.width();
  jumpTo(std::clamp(whole * beyond / (view_.inner().width() - view_.width()), 0.f, whole));
}

void StageMap::scrollTo(float percent) {
  shown_ = percent;
  view_.scrollTo(percent, 0.6f);
}
