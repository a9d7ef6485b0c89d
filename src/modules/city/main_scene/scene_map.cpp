#include "modules/city/main_scene/scene_map.h"

#include <utility>

#include <fmt/format.h>

#include "framework/timer_manager.h"
#include "game/answering.h"
#include "game/game_ui.h"
#include "platform/core/clock.h"
#include "platform/scene/screen.h"
#include "platform/scene/sprite.h"

namespace {
constexpr double kTapPause = 0.3;  // s between two taps on one place that are answered
constexpr Color kHitBuildColor{178, 178, 178};
constexpr int kPressDelay = 220;  // ms from a tap until it counts
constexpr int kGlideAction = 1;   // tags the map's own movements, which a finger stops

bool hasTappedSince(double tap) {
  Answering answering(tap);  // while it lives, hasPlayerMovedOn is about what the player has done since `tap`
  return GameUi::current().hasPlayerMovedOn();
}

}  // namespace

SceneMap::SceneMap(const std::string& tiles, int columns, int rows, float maxScale)
    : DragMap(TwoFingers::ZOOM), content_(&add<Node>()), maxScale_(maxScale) {
  float top = 0;
  Size size;
  for (int row = rows - 1; row >= 0; --row) {
    float left = 0, height = 0;
    for (int column = 0; column < columns; ++column) {
      auto& tile = content_->add<Sprite>(fmt::format("{}{:02}", tiles, row * columns + column + 1));
      tile.setZ(-1);
      tile.setAnchor(0, 0);
      tile.setPosition(left, top);
      left += tile.width();
      height = tile.height();
    }
    top += height;
    size = {left, top};
  }
  content_->setSize(size);
}

void SceneMap::onEnter() {
  DragMap::onEnter();
  content_->setScale(std::max(content_->scale(), minScale()));
  place(content_->position());
}

float SceneMap::minScale() const { return std::max(height() / content_->height(), width() / content_->width()); }

// The map covers the view, but its lowest fields can be drawn out from under the toolbar.
Vec2 SceneMap::bounded(Vec2 position) const {
  const float toolbar = 100 * Screen::layoutScale();
  const float scale = content_->scale();
  return {std::clamp(position.x, std::min(0.f, width() - content_->width() * scale), 0.f),
          std::clamp(position.y, std::min(0.f, height() - content_->height() * scale), toolbar)};
}

void SceneMap::setScale(float scale, Vec2 pivot) { zoom(std::clamp(scale, minScale(), maxScale_), pivot); }

void SceneMap::zoom(float scale, Vec2 pivot) {
  if (scale == content_->scale()) return;
  Vec2 ground = content_->toLocal(pivot);
  content_->setScale(scale);
  place(content_->position() + (pivot - content_->toWorld(ground)));
  onZoom();
}

float SceneMap::getMapNewScale() const {
  constexpr float far = 0.6f, near = 0.9f;
  return getScale() < far ? far / getScale() : near;
}

bool SceneMap::stopMoving() { return content_->stopActions(kGlideAction); }

Vec2 SceneMap::glide(Vec2 distance) {
  Vec2 from = content_->position();
  Vec2 to = bounded(content_->position() + distance);
  content_->run(act::ease(act::Curve::PowerOut, moveBy(glideTime, to - from)), kGlideAction);
  return to - from;
}

// ---- taps

void SceneMap::addSceneTouchEvent(Node& widget, const Taps::Call& onTap) {
  Taps::wire(widget, onTap);
  widget.setTouchEnabled(false);  // the finger may go on to move the map
  std::erase_if(tapTargets_, [&](const std::weak_ptr<Node>& p) { return p.expired() || p.lock().get() == &widget; });
  tapTargets_.push_back(widget.weak_from_this());
}

void SceneMap::tap(Vec2 at) {
  double now = Clock::seconds();
  const double previousTap = lastTap_;
  lastTap_ = now;

  Node* hit = nullptr;
  int hitZ = 0;
  for (const auto& target : tapTargets_) {
    auto widget = target.lock();
    if (!widget || !widget->isShown() || !widget->hitTest(at)) continue;

    const Node* top = widget.get();  // climbs up to the node that stands on the ground itself
    while (top->parent() && top->parent() != content_) top = top->parent();
    if (hit && top->z() < hitZ) continue;
    hit = widget.get();
    hitZ = top->z();
  }

  bool isSame = lastHit_ == hit;
  lastHit_ = hit;
  if (isSame && now - previousTap < kTapPause) return;  // of several quick taps only the first is answered
  if (!hit) return;

  Taps::noteTap();
  lastTap_ = Taps::lastTime();  // a little later than `now`, and only later taps may count below
  hit->run(act::sequence(act::tintTo(0.1f, kHitBuildColor), act::tintTo(0.1f, {})));

  // A tap on a button meanwhile calls this one off. Another tap on the map doesn't, since it sets lastTap_ anew: a
  // building that is tapped twice opens, too.
  auto press = [this, hit, screen = GameUi::current().getCurShowModuleName()] {
    if (GameUi::current().getCurShowModuleName() == screen && !hasTappedSince(lastTap_)) Taps::press(*hit);
  };
  TimerManager::addOnce(kPressDelay, handler(hit, std::move(press)));
}

// ---- glides

// `centre` and `groundDistance` are measured on the ground, so that they lead to the same place while the entrance
// still zooms.
ActionPtr SceneMap::moveBy(float seconds, Vec2 distance) {
  const float toGround = 1 / content_->scale();
  const Vec2 centre = (middle() - content_->position()) * toGround;
  const Vec2 groundDistance = distance * toGround;
  auto step = [this, centre, groundDistance](float part) {
    place(middle() - (centre - groundDistance * part) * content_->scale());
  };
  return act::change(seconds, 0, 1, handler(this, step));
}

void SceneMap::moveToChild(const Node& child, const Handler<void()>& then) {
  Vec2 from = content_->position();
  Vec2 to = bounded(from + (toWorld(middle()) - child.worldPosition()));
  float seconds = 0.1f * std::min(8.f, std::floor(std::fabs(to.x - from.x) / 100) + 1);  // longer for a longer way
  content_->stopActions(kGlideAction);
  content_->run(act::sequence(moveBy(seconds, to - from), act::call(then)), kGlideAction);
}

// A finger may move the map meanwhile, but the zoom runs to its end: it begins closer than the player can get.
void SceneMap::runEnterAction(Vec2 centre, float fromScale, float toScale, float seconds) {
  content_->stopActions();
  content_->setScale(fromScale);
  place(middle() - centre * fromScale);
  auto show = [this](float scale) { zoom(scale, toWorld(middle())); };
  const float endScale = std::clamp(toScale, minScale(), maxScale_);
  content_->run(act::change(seconds, fromScale, endScale, handler(this, show)));
}
