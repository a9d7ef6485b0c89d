#include "platform/scene/scroll_view.h"

#include "platform/scene/touch_area.h"

ScrollView::ScrollView() : inner_(&add<Node>()) {
  setClipsChildren(true);
  setTouchEnabled(true);
}

ScrollView::ScrollView(const ScrollView& o)
    : Panel(o), inner_(nullptr), wantedSize_(o.wantedSize_), direction_(o.direction_), bounces_(o.bounces_) {}
std::shared_ptr<Node> ScrollView::copyWithoutChildren() const { return std::shared_ptr<Node>(new ScrollView(*this)); }

void ScrollView::onCloned(const Node& from) {
  inner_ = children()[static_cast<const ScrollView&>(from).inner_->index()].get();
}

Vec2 ScrollView::farthest() const { return {width() - inner_->width(), height() - inner_->height()}; }

float ScrollView::hiddenLength() const { return direction_ == Horizontal ? -farthest().x : -farthest().y; }

Vec2 ScrollView::bounded(Vec2 at) const {
  Vec2 end = farthest();
  return {std::clamp(at.x, std::min(0.f, end.x), 0.f), std::clamp(at.y, std::min(0.f, end.y), 0.f)};
}

void ScrollView::setInnerSize(Size size) {
  wantedSize_ = size;
  size = {std::max(size.width, width()), std::max(size.height, height())};
  float grown = size.height - inner_->height();
  inner_->setSize(size);
  if (grown != 0) inner_->setY(inner_->y() - grown);
  if (isHeld_ || speed_ != Vec2{}) return;
  moveInner(bounded(inner_->position()));
}

void ScrollView::setSize(Size size) {
  float grown = size.height - height();
  Panel::setSize(size);
  inner_->setY(inner_->y() + grown);  // what is at the top stays there
  setInnerSize(wantedSize_);
}

float ScrollView::percent() {
  layOut();
  Vec2 end = farthest();
  Vec2 at = inner_->position();
  float part = 0;
  if (direction_ == Horizontal && end.x < 0) part = at.x / end.x;
  if (direction_ != Horizontal && end.y < 0) part = 1 - at.y / end.y;
  return std::clamp(part, 0.f, 1.f) * 100;
}

bool ScrollView::isAtEnd() const {
  return direction_ == Horizontal ? inner_->x() < farthest().x + 0.1f : inner_->y() > -0.1f;
}

bool ScrollView::isAtBottom() {
  layOut();
  return isAtEnd();
}

Vec2 ScrollView::positionAt(float percent) const {
  const Vec2 end = farthest();
  const float part = std::clamp(percent / 100, 0.f, 1.f);
  return direction_ == Horizontal ? Vec2{end.x * part, inner_->y()} : Vec2{inner_->x(), end.y * (1 - part)};
}

void ScrollView::jumpTo(float percent) {
  layOut();
  stopScrolling();
  moveInner(positionAt(percent));
}

void ScrollView::jumpPast(float length) {
  layOut();
  if (hiddenLength() > 0) jumpTo(length / hiddenLength() * 100);
}

void ScrollView::scrollTo(float percent, float seconds) {
  layOut();
  stopScrolling();
  to_ = positionAt(percent);
  from_ = inner_->position();
  passed_ = 0;
  duration_ = std::max(seconds, 0.001f);
  startUpdates();
}

void ScrollView::stopScrolling() {
  speed_ = {};
  duration_ = 0;
  stopUpdates();
}

bool ScrollView::isGliding() const {
  constexpr float leastSpeed = 60;  // units a second
  float speed = speed_.length();
  if (duration_ > 0) {  // update() moves it along a cubic curve, of which this is the slope
    const float left = 1 - passed_ / duration_;
    speed = std::max(speed, (to_ - from_).length() * 3 * left * left / duration_);
  }
  return !isHeld_ && speed > leastSpeed;
}

void ScrollView::moveInner(Vec2 to) {
  if (to == inner_->position()) return;
  const bool wasAtEnd = isAtEnd();
  inner_->setPosition(to);
  const bool hasArrived = !wasAtEnd && isAtEnd();
  onInnerMoved();
  onScroll_(Scrolling);
  if (hasArrived) onScroll_(ScrolledToBottom);
}

bool ScrollView::takesOver(const TouchEvent& event) {
  if (!isTouchEnabled()) return false;
  if (direction_ == Both) return true;

  const Vec2 movement = event.at - event.start;
  const float horizontal = std::fabs(movement.x);
  const float vertical = std::fabs(movement.y);
  const bool isAcross = direction_ == Vertical ? horizontal > vertical : vertical > horizontal;
  return !isAcross && (bounces_ || hiddenLength() > 0);
}

void ScrollView::handleTouch(const TouchEvent& event) {
  const float scale = worldTransform().d;
  switch (event.kind) {
    case TouchEvent::Press:
      stopScrolling();
      isHeld_ = true;
      moved_ = {};
      lastMeasure_ = event.when;
      break;
    case TouchEvent::Move: {
      Vec2 step = inDirection(event.moved()) * (scale != 0 ? 1 / scale : 1);
      const Vec2 at = inner_->position();
      const bool isBeyondEnd = at != bounded(at);
      if (isBeyondEnd) step = step * 0.4f;  // there it follows the finger only in part
      const Vec2 to = bounces_ ? at + step : bounded(at + step);

      // The speed is measured over several moves: they may come in bunches, and an Android phone passes none on while
      // it brings a picture to the screen.
      constexpr double shortestMeasure = 0.015;  // s
      moved_ = moved_ + step;
      const double passed = event.when - lastMeasure_;
      if (passed > shortestMeasure) {
        speed_ = speed_ * 0.4f + moved_ * float(0.6 / passed);  // the newest measure counts most
        moved_ = {};
        lastMeasure_ = event.when;
      }

      moveInner(to);
      break;
    }
    case TouchEvent::Release:
    case TouchEvent::Cancel:
      constexpr double shortestRest = 0.08;  // s
      isHeld_ = false;
      // A finger that rested before it was lifted throws nothing, nor does one that slipped as it tapped.
      const bool hasRested = event.when - lastMeasure_ > shortestRest;
      const bool hasSlipped = (event.at - event.start).length() < TouchEvent::slip;
      if (hasRested || hasSlipped) speed_ = {};
      startUpdates();
      break;
  }

  Panel::handleTouch(event);
}

void ScrollView::update(float seconds) {
  constexpr float pullBack = 12, friction = 2.5f;  // how fast a distance or a speed dies away
  constexpr float leastSpeed = 20;                 // units a second
  if (isHeld_) return;
  Vec2 at = inner_->position();

  if (duration_ > 0) {
    passed_ = std::min(passed_ + seconds, duration_);
    const float left = 1 - passed_ / duration_;
    const float progress = 1 - left * left * left;
    moveInner(passed_ == duration_ ? to_ : from_ + (to_ - from_) * progress);
    if (passed_ == duration_) duration_ = 0;  // if the content has become shorter, it now goes back to its end
    return;
  }

  Vec2 inside = bounded(at);
  if (at != inside) {  // back to the end
    speed_ = {};
    const Vec2 beyond = at - inside;
    const float keptPart = std::exp(-pullBack * seconds);
    moveInner(beyond.length() < 0.5f ? inside : inside + beyond * keptPart);
    if (inner_->position() != inside) return;
  } else if (speed_.length() > leastSpeed) {
    Vec2 to = at + speed_ * seconds;
    speed_ = speed_ * std::exp(-friction * seconds);
    moveInner(bounces_ ? to : bounded(to));
    if (inner_->position() != at) return;
  }
  stopScrolling();
}
