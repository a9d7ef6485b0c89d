#include "modules/war/campaign/stage_map.h"

#include <fmt/format.h>

#include "component/screen/effects.h"
#include "component/screen/texture_manager.h"
#include "platform/scene/pictures.h"
#include "platform/scene/text.h"

namespace {
constexpr int kMarkerZ = 1000, kFogZ = 100;

struct Fog {
  Node& city;
  std::weak_ptr<Node> effect = {};
};

std::string groundPicture(int number, int half) { return fmt::format("bg/dungeon/{}/dungeon_bg{}.jpg", number, half); }
}  // namespace

// A taller screen shows the same piece of land, but larger. The cities grow only half as much.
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

void StageMap::loadGround(int number) {
  for (int half : {1, 2}) TextureCache::preload(groundPicture(number, half), {});
}

void StageMap::setGround(int number) {
  if (ground_ == number) return;
  ground_ = number;
  for (int half : {1, 2}) {
    Sprite& ground = world_.find("ground" + std::to_string(half));
    Size size = ground.size();
    TextureManager::updateImageViewFile(ground, groundPicture(number, half));
    ground.setSize(size);
  }
}

void StageMap::showName(Node& city, std::string_view name, int badge) {
  city.find<Text>("plate/name").setText(name);
  Sprite& icon = city.find("plate/nameIcon");
  icon.setVisible(badge == 1 || badge == 2);
  if (icon.isVisible()) TextureManager::updateImageView(icon, fmt::format("images/newGui1/Icon_dungeon{}.png", badge));
}

// Fog is an effect that is paused until the fog lifts. When it has played to its end, it is gone.
void StageMap::setFog(Node& city, bool on) {
  std::weak_ptr<Node>& fog = city.getOrAttach<Fog>().effect;
  auto effect = std::static_pointer_cast<Effect>(fog.lock());
  if (on && !effect) {
    Effect& newFog = Effects::playInMiddle("rgb-zhanzheng-miwu", city, {.once = true});
    newFog.setZ(kFogZ);
    newFog.pauseAll();
    fog = newFog.weak_from_this();
  } else if (!on && effect) {
    effect->resumeAll();
    fog.reset();
  }
}

void StageMap::pointAt(Node* city) {
  marker_->setPlaying(city);
  if (!city) return;
  constexpr float aboveMiddle = 12;
  marker_->setPosition(city->position() + Vec2{0, aboveMiddle * city->scale()});
}

bool StageMap::isPointing() const { return marker_->isVisible(); }

void StageMap::jumpTo(float percent) {
  if (shownPercent_ == percent) return;
  shownPercent_ = percent;
  view_.jumpTo(percent);
}

float StageMap::nearestPercentShowing(const Node& city, float percent) const {
  constexpr float halfCity = 120, whole = 100;
  float scrollWidth = view_.hiddenLength();
  float x = city.x() * world_.scaleX();
  if (scrollWidth <= 0) return percent;

  float first = whole * (x + halfCity - view_.width()) / scrollWidth;
  float last = whole * (x - halfCity) / scrollWidth;
  float nearest = std::clamp(percent, first, last);
  return std::clamp(nearest, 0.f, whole);
}

void StageMap::jumpToStart() {
  constexpr float besideMarker = 100, whole = 100;
  float markerX = isPointing() ? marker_->x() * world_.scaleX() : 0;
  float hiddenWidth = markerX + besideMarker - view_.width();  // of the piece from the start to behind the marker
  float scrollWidth = view_.hiddenLength();
  jumpTo(std::clamp(whole * hiddenWidth / scrollWidth, 0.f, whole));
}

void StageMap::scrollTo(float percent) {
  shownPercent_ = percent;
  view_.scrollTo(percent, 0.6f);
}
