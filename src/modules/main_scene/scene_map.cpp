#include "modules/main_scene/scene_map.h"

#include <fmt/format.h>

#include "framework/timer_manager.h"
#include "platform/core/clock.h"
#include "platform/scene/action.h"
#include "platform/scene/screen.h"
#include "platform/scene/sprite.h"
#include "platform/scene/touch.h"

namespace {
constexpr float maxScale = 1;
constexpr float tapReach = 10;           // a finger that moves less has tapped
constexpr double tapPause = 0.3;         // s between two taps that are answered
constexpr double longestSwipe = 1.2;     // s; slower ones don't throw the map
constexpr float slowing = 4000;          // points / s²
constexpr Color hitBuildColor{178, 178, 178};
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

float SceneMap::minScale() const {
  return std::max(height() / content_->height(), width() / content_->width());
}
Vec2 SceneMap::bounded(Vec2 p) const {  // the map covers the view
  float s = content_->scale();
  return {std::clamp(p.x, std::min(0.f, width() - content_->width() * s), 0.f),
          std::clamp(p.y, std::min(0.f, height() - content_->height() * s), 0.f)};
}

void SceneMap::setScale(float scale, Vec2 pivot) {
  scale = std::clamp(scale, minScale(), maxScale);
  if (scale == content_->scale()) return;
  Vec2 ground = content_->toLocal(pivot);
  content_->setScale(scale);
  place(content_->position() + (pivot - content_->toWorld(ground)));
  onZoom();
}
float SceneMap::getMapNewScale() const { return getScale() < 0.6f ? 0.6f / getScale() : 0.9f; }

// fingers ------------------------------------------------------------------------------------------------------

bool SceneMap::onTouch(const TouchEvent& event) {
  if (!isOpen) return false;
  switch (event.kind) {
    case TouchEvent::Press:
      content_->stopActions();
      if (event.finger == 0) began_ = Clock::seconds(), pinching_ = false, onHeld(true);
      if (event.finger == 1) fingersApart_ = (Touch::fingerAt(1) - Touch::fingerAt(0)).length();
      break;
    case TouchEvent::Move:
      Touch::fingers() > 1 ? pinch() : drag(event);
      break;
    case TouchEvent::Release:
    case TouchEvent::Cancel:
      if (Touch::fingers() > 0) break;
      onHeld(false);
      if (pinching_ || event.kind == TouchEvent::Cancel) break;
      if ((event.at - event.start).length() < tapReach) hitTest(event.at);
      else glide(event);
      break;
  }
  return true;
}

void SceneMap::drag(const TouchEvent& event) {
  if (pinching_) return;  // the finger that stayed
  place(content_->position() + event.moved());
}

void SceneMap::pinch() {
  Vec2 a = Touch::fingerAt(0), b = Touch::fingerAt(1);
  float apart = (b - a).length();
  if (fingersApart_ > 1 && apart > 1) setScale(content_->scale() * apart / fingersApart_, (a + b) * 0.5f);
  fingersApart_ = apart;
  pinching_ = true;
}

void SceneMap::glide(const TouchEvent& event) {
  float seconds = float(Clock::seconds() - began_);
  if (seconds >= longestSwipe || seconds <= 0) return;
  Vec2 speed = (event.at - event.start) * (1 / seconds);
  auto way = [&](float v) { return v * std::fabs(v) / (2 * slowing); };
  content_->run(act::ease(act::Curve::Out, act::moveTo(0.8f, bounded(content_->position() + Vec2{way(speed.x), way(speed.y)}))));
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
  Vec2 middle{width() / 2, height() / 2};
  Vec2 from = content_->position(), to = bounded(from + (toWorld(middle) - child.worldPosition()));
  float far = std::max(std::fabs(to.x - from.x), std::fabs(to.y - from.y));
  content_->stopActions();
  content_->run(act::sequence(act::ease(act::Curve::SineInOut, act::moveTo(std::clamp(far / 1000, 0.1f, 0.8f), to)), act::call(then)));
}

void SceneMap::runEnterAction(Vec2 centre) {
  constexpr float fromScale = 1.6f, toScale = 0.62f, seconds = 0.5f;
  float scale = std::clamp(toScale, minScale(), maxScale);
  content_->stopActions();
  auto show = [this, centre](float s) {
    content_->setScale(s);
    place(Vec2{width() / 2, height() / 2} - centre * s);
  };
  content_->run(act::sequence(act::ease(act::Curve::SineOut, act::change(seconds, fromScale, scale, handler(this, show))),
                              act::call(handler(this, [this] { onZoom(); }))));
}
