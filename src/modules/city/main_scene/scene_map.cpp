#include "modules/city/main_scene/scene_map.h"

#include <fmt/format.h>

#include "framework/timer_manager.h"
#include "platform/core/clock.h"
#include "platform/scene/action.h"
#include "platform/scene/screen.h"
#include "platform/scene/sprite.h"
#include "platform/scene/touch.h"

namespace {
constexpr float maxScale = 1;
constexpr float tapReach = 10;        // a finger that moves less has tapped
constexpr double tapPause = 0.3;      // s between two taps that are answered
constexpr double longestSwipe = 1.2;  // s; slower ones don't throw the map
constexpr float slowing = 4000;       // points / s²
constexpr Color hitBuildColor{178, 178, 178};
constexpr int gliding = 1;  // tags the map's own ways, which a finger ends
}  // namespace

SceneMap::SceneMap(const std::string& tiles, int columns, int rows) : content_(&add<Node>()) {
  float top = 0;
  Size size;
  for (int row = rows - 1; row >= 0; --row) {
    float left = 0, height = 0;
    for (int column = 0; column < columns; ++column) {
      auto& tile = content_->add<Sprite>(fmt::format("{}{:02}", tiles, row * columns + column + 1));
      tile.setZ(-1);
      tile.setAnchor(0, 0);
      tile.setPosition(left, top);
      left += tile.width(), height = tile.height();
    }
    top += height, size = {left, top};
  }
  content_->setSize(size);
}

// The map lives in world units: on a tall screen it shows more or less of its width, never a stretched one.
void SceneMap::onEnter() {
  if (isFitted()) Node::setScale(Screen::scale());
  setSize(Screen::visible());
  watchTouches(handler(this, &SceneMap::onTouch));
  content_->setScale(std::max(content_->scale(), minScale()));
  place(content_->position());
}

float SceneMap::minScale() const { return std::max(height() / content_->height(), width() / content_->width()); }
Vec2 SceneMap::bounded(Vec2 p) const {  // the map covers the view
  float s = content_->scale();
  return {std::clamp(p.x, std::min(0.f, width() - content_->width() * s), 0.f),
          std::clamp(p.y, std::min(0.f, height() - content_->height() * s), 0.f)};
}

void SceneMap::setScale(float scale, Vec2 pivot) { zoom(std::clamp(scale, minScale(), maxScale), pivot); }
void SceneMap::zoom(float scale, Vec2 pivot) {
  if (scale == content_->scale()) return;
  Vec2 ground = content_->toLocal(pivot);
  content_->setScale(scale);
  place(content_->position() + (pivot - content_->toWorld(ground)));
  onZoom();
}
float SceneMap::getMapNewScale() const { return getScale() < 0.6f ? 0.6f / getScale() : 0.9f; }

// fingers ------------------------------------------------------------------------------------------------------

bool SceneMap::onTouch(const TouchEvent& event) {
  switch (event.kind) {
    case TouchEvent::Press:
      if (fingers_.size() == 2) return false;
      content_->stopActions(gliding);
      if (fingers_.empty()) began_ = Clock::seconds(), pinched_ = false, onHeld(true);
      fingers_[event.finger] = event.at;
      break;
    case TouchEvent::Move:
      if (fingers_.size() == 2)
        pinch(event);
      else
        place(content_->position() + event.moved());
      fingers_[event.finger] = event.at;
      break;
    case TouchEvent::Release:
    case TouchEvent::Cancel:
      fingers_.erase(event.finger);
      if (fingers_.empty()) lift(event);
      break;
  }
  return true;
}

void SceneMap::lift(const TouchEvent& event) {
  onHeld(false);
  // What has come up where the finger went down, a mask or a popup, covers the map. A flick may end over a button.
  if (pinched_ || event.kind == TouchEvent::Cancel || Touch::taker(event.start)) return;
  if ((event.at - event.start).length() >= tapReach)
    glide(event);
  else if (!Touch::taker(event.at))
    hitTest(event.at);
}

// The ground stays under both fingers.
void SceneMap::pinch(const TouchEvent& event) {
  Vec2 other = fingers_.begin()->first == event.finger ? fingers_.rbegin()->second : fingers_.begin()->second;
  float before = (event.last - other).length(), now = (event.at - other).length();
  place(content_->position() + event.moved() * 0.5f);
  if (before > 1 && now > 1) setScale(getScale() * now / before, (event.at + other) * 0.5f);
  pinched_ = true;
}

void SceneMap::glide(const TouchEvent& event) {
  float seconds = float(Clock::seconds() - began_);
  if (seconds >= longestSwipe || seconds <= 0) return;
  Vec2 speed = (event.at - event.start) * (1 / seconds);
  // A slanting flick slows down along both axes at once.
  auto way = [&](float v) { return v * v * v / (speed.length() * 2 * slowing); };
  Vec2 to = bounded(content_->position() + Vec2{way(speed.x), way(speed.y)});
  content_->run(act::ease(act::Curve::Out, act::moveTo(0.8f, to)), gliding);
}

// taps ---------------------------------------------------------------------------------------------------------

void SceneMap::addSceneTouchEvent(Node& widget, const Taps::Call& onTap) {
  Taps::wire(widget, onTap);
  widget.setTouchEnabled(false);  // the finger may go on to move the map
  std::erase_if(places_, [&](const std::weak_ptr<Node>& p) { return p.expired() || p.lock().get() == &widget; });
  places_.push_back(widget.weak_from_this());
}

void SceneMap::hitTest(Vec2 at) {
  double now = Clock::seconds(), before = std::exchange(lastTap_, now);
  if (now - before < tapPause) return;  // a burst answers its first tap alone
  Node* best = nullptr;
  int front = 0;
  for (const auto& place : places_) {
    auto widget = place.lock();
    if (!widget || !widget->hitTest(at)) continue;
    const Node* on = widget.get();
    bool visible = on->isVisible();
    while (on->parent() && on->parent() != content_) on = on->parent(), visible &= on->isVisible();
    if (!visible || (best && on->z() < front)) continue;
    best = widget.get(), front = on->z();
  }
  if (!best) return;
  best->run(act::sequence(act::tintTo(0.1f, hitBuildColor), act::tintTo(0.1f, {})));
  TimerManager::addOnce(220, handler(best, [best] { Taps::press(*best); }));
}

// glides -------------------------------------------------------------------------------------------------------

void SceneMap::moveToChild(const Node& child, const Handler<void()>& then) {
  Vec2 from = content_->position(), to = bounded(from + (toWorld(middle()) - child.worldPosition()));
  float seconds = 0.1f * std::min(8.f, std::floor(std::fabs(to.x - from.x) / 100) + 1);
  content_->stopActions(gliding);
  content_->run(act::sequence(act::moveTo(seconds, to), act::call(then)), gliding);
}

// A finger may move the map meanwhile, but leaves the zoom to its end: it begins closer than the player can get.
void SceneMap::runEnterAction(Vec2 centre, float fromScale, float toScale, float seconds) {
  content_->stopActions();
  content_->setScale(fromScale);
  place(middle() - centre * fromScale);
  auto show = [this](float scale) { zoom(scale, toWorld(middle())); };
  content_->run(act::change(seconds, fromScale, std::clamp(toScale, minScale(), maxScale), handler(this, show)));
}
