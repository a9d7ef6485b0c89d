#include "component/widget/drag_map.h"

#include "component/screen/tap.h"
#include "platform/core/clock.h"
#include "platform/scene/screen.h"
#include "platform/scene/touch.h"

namespace {
constexpr size_t kMostFingers = 2;
constexpr float kTapReach = 10;          // a finger that moves less has tapped
constexpr double kLongestSwipe = 1.2;    // s; slower ones don't throw the map
constexpr double kShortestSwipe = 0.02;  // s; after a stall, some systems report all touches at once
constexpr double kPinchEnd = 0.1;        // s from the lifting of one finger to that of the other
constexpr float kSlowdown = 4000;        // points / s²
}  // namespace

// The map lives in world units: on a tall screen it shows more or less of its width, but is never stretched.
void DragMap::onEnter() {
  if (isInLayout()) setScale(1 / Screen::layoutScale());
  setSize(Screen::size());
}

// Each finger taps or drags by itself: a hand that holds the phone may touch the map before the other one or after it.
FollowsFinger DragMap::onTouch(const TouchEvent& event) {
  switch (event.kind) {
    case TouchEvent::Press: {
      if (fingers_.size() == kMostFingers) return false;
      const bool hasStoppedMap = stopMoving() && !isSlow();
      thrownAt_ = 0;
      if (fingers_.empty()) onHeld(true);

      for (auto& [number, finger] : fingers_) finger.dragStart = finger.at;
      fingers_[event.finger] = {.at = event.at,
                                .dragStart = event.at,
                                .swipeStart = event.at,
                                .downSince = Clock::seconds(),
                                .swipedSince = event.when,
                                .cannotTap = hasStoppedMap};
      break;
    }
    case TouchEvent::Move:
      move(event);
      fingers_[event.finger].at = event.at;
      break;
    case TouchEvent::Release:
    case TouchEvent::Cancel:
      const Finger finger = fingers_[event.finger];
      fingers_.erase(event.finger);
      if (fingers_.empty()) onHeld(false);
      lift(finger, event);

      for (auto& [number, other] : fingers_) {
        if (!other.isLed) continue;
        restartSwipe(other, event.when);
        other.isLed = zooms_;  // until it has stayed for longer than kPinchEnd
      }
      break;
  }
  return true;
}

// Of two fingers that move the map, the one that stays may throw it, too. But it no longer taps.
void DragMap::restartSwipe(Finger& finger, double when) {
  finger.dragStart = finger.swipeStart = finger.at;
  finger.swipedSince = when;
  finger.cannotTap = true;
  finger.isLed = false;
}

// The ground stays under both fingers, if the map can be zoomed. Otherwise it goes with the one that moves, or half way
// with each. What one finger has thrown stops as soon as another one drags.
void DragMap::move(const TouchEvent& event) {
  Finger& moving = fingers_[event.finger];
  const bool isDragging = (event.at - moving.dragStart).length() >= kTapReach;  // a finger that rests trembles
  if (isDragging && partGlided() < 1) stopMoving();

  if (fingers_.size() == 1) {
    if (moving.isLed && event.when - moving.swipedSince > kPinchEnd) {
      moving.at = event.at;  // the new swipe begins here
      restartSwipe(moving, event.when);
    }
    return drag(event.moved());
  }

  if (isDragging) {
    for (auto& [number, finger] : fingers_)
      if (zooms_ || number != event.finger) finger.isLed = true;
  }
  if (!zooms_) return drag(event.moved() * (moving.isLed ? 0.5f : 1));

  Vec2 other;
  for (const auto& [number, finger] : fingers_)
    if (number != event.finger) other = finger.at;
  float lastSpread = (event.last - other).length();
  float spread = (event.at - other).length();
  drag(event.moved() * 0.5f);
  if (lastSpread > 1 && spread > 1) pinch(spread / lastSpread, (event.at + other) * 0.5f);
}

void DragMap::lift(const Finger& finger, const TouchEvent& event) {
  // A flick may end over a button, so what lies where the finger came down decides.
  const bool isCovered = Touch::taker(event.start);  // by a mask or a popup that has come up since
  // Another finger has tapped since, which may have moved the map.
  const bool hasTappedElsewhere = Taps::lastTime() > finger.downSince;
  if (finger.isLed || event.kind == TouchEvent::Cancel || isCovered || hasTappedElsewhere) return;

  const Vec2 swipe = event.at - finger.swipeStart;
  if (swipe.length() < kTapReach) {
    const bool isOverWidget = Touch::taker(event.at);  // the finger has slipped there from the map beside it
    // Missed: the player meant what lay here before, or his thumb only holds the phone.
    if (event.aim == TouchEvent::Missed || finger.cannotTap || isOverWidget) return;
    wasTargetSeen_ = event.aim == TouchEvent::Sure;
    return tap(event.at);
  }

  const Vec2 distance = glideOf(swipe, event.when - finger.swipedSince);
  if (distance.length() <= 0) return;
  thrownAt_ = Clock::secondsAwake();
  thrownBy_ = glide(distance).length();
}

// The part of glideTime that has passed since the last flick, without the time for which the client stalled.
float DragMap::partGlided() const { return float(Clock::secondsAwake() - thrownAt_) / glideTime; }

// Whether the map glides so slowly that a finger comes to tap, not to stop it.
bool DragMap::isSlow() const {
  constexpr float tapSpeed = 150;  // points a second
  constexpr float latest = 1.4f;   // the last frame of a glide may still be to come
  const float part = partGlided();
  // Maps glide along Curve::PowerOut, so this one has covered thrownBy_ * √part by now.
  const float speed = thrownBy_ / (2 * glideTime * std::sqrt(part));

  return thrownAt_ > 0 && part < latest && speed < tapSpeed;
}

// How far the map glides after a swipe that took this long. Zero if the swipe was no flick.
Vec2 DragMap::glideOf(Vec2 swipe, double seconds) {
  if (seconds >= kLongestSwipe || seconds <= kShortestSwipe) return {};
  Vec2 speed = swipe * float(1 / seconds);
  // The less a flick goes along an axis, the sooner it stops there.
  auto distance = [&](float v) { return v * v * v / (speed.length() * 2 * kSlowdown); };
  return {distance(speed.x), distance(speed.y)};
}
