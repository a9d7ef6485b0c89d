// A ground that is larger than the screen, as the home city and the world have one: fingers drag it, a flick lets it
// glide, and a tap is told apart from a drag. How far it may go, and what a tap means, is the map's own matter.
#pragma once
#include <map>

#include "platform/core/handler.h"
#include "platform/scene/node.h"

class DragMap : public Node {
 public:
  Handler<void(bool)> onHeld;  // true: a finger has come down on the map; false: the last one was lifted

 protected:
  enum class TwoFingers { MOVE, ZOOM };
  explicit DragMap(TwoFingers gesture) : zooms_(gesture == TwoFingers::ZOOM) {
    watchTouches(handler(this, &DragMap::onTouch));
  }
  void onEnter() override;  // takes the size of what is seen

  // What the fingers do, all in world units.
  virtual bool stopMoving() = 0;   // stops a glide; false if nothing moved
  virtual void drag(Vec2 by) = 0;  // moves the ground, which stays under the finger
  virtual void pinch(float /*factor*/, Vec2 /*around*/) {}
  // After a flick, lets the ground glide on by `distance` within glideTime. Yields how far it can go.
  virtual Vec2 glide(Vec2 distance) = 0;
  virtual void tap(Vec2 at) = 0;
  // False if the player has had no time to see what he taps: the tap may show something then, but decides nothing.
  bool wasTargetSeen() const { return wasTargetSeen_; }
  static constexpr float glideTime = 0.8f;  // s

 private:
  struct Finger {
    Vec2 at;  // where it is now
    // Where it was when the newest finger came down. Far enough from there, it drags.
    Vec2 dragStart;
    // Where its swipe began: where it came down, or was when another finger let go of the map.
    Vec2 swipeStart;
    double downSince = 0;    // s, when it came down
    double swipedSince = 0;  // s, when its swipe began, by the phone's clock (TouchEvent::when)
    bool cannotTap = false;  // it came to stop the map, or has moved it together with another finger
    bool isLed = false;      // another finger has moved the map since, or both have zoomed it
  };
  FollowsFinger onTouch(const TouchEvent& event);
  static void restartSwipe(Finger& finger, double when);
  void move(const TouchEvent& event);
  void lift(const Finger& finger, const TouchEvent& event);
  static Vec2 glideOf(Vec2 swipe, double seconds);
  float partGlided() const;
  bool isSlow() const;

  const bool zooms_;
  std::map<int, Finger> fingers_;
  bool wasTargetSeen_ = true;
  double thrownAt_ = 0;  // when a flick threw the map, by Clock::secondsAwake(); 0 once a finger has stopped it
  float thrownBy_ = 0;   // how far the flick threw it
};
