// A ground that is larger than the screen, as the home city and the world have one: fingers drag it, a flick lets it
// glide, and a tap is told from a drag. How far it may go, and what a tap means, is the map's own matter.
#pragma once
#include <map>

#include "platform/core/handler.h"
#include "platform/scene/node.h"

class DragMap : public Node {
 public:
  Handler<void(bool)> onHeld;  // a finger went down on the map, or the last one was lifted

 protected:
  enum class TwoFingers { MOVE, ZOOM };
  explicit DragMap(TwoFingers what) : zooms_(what == TwoFingers::ZOOM) {}
  void onEnter() override;  // takes the size of what is seen

  // All in world units.
  virtual bool stopMoving() = 0;   // a glide, say; false if nothing moved
  virtual void drag(Vec2 by) = 0;  // the ground stays under the finger
  virtual void pinch(float /*factor*/, Vec2 /*around*/) {}
  virtual Vec2 glide(Vec2 way) = 0;  // a flick carries the ground on by `way` in glideTime; yields how far it can go
  virtual void tap(Vec2 at) = 0;
  // False if the player has had no time to see what he taps: the tap may show something then, but decides nothing.
  bool wasTargetSeen() const { return wasTargetSeen_; }
  static constexpr float glideTime = 0.8f;

 private:
  struct Finger {
    Vec2 at;                 // where it is now
    Vec2 from;               // where it was when the newest finger came down: far enough from there, it drags
    Vec2 start;              // where its swipe began: where it came down, or was when another finger let go of the map
    double began = 0;        // s, when it came down
    double since = 0;        // s, when its swipe began, by the phone's account (TouchEvent::when)
    bool isStopped = false;  // it came to stop the map, not to tap
    bool isLed = false;      // another finger has moved the map since, or both have zoomed it
  };
  FollowsFinger onTouch(const TouchEvent& event);
  static void swipeAnew(Finger& finger, double when);
  void move(const TouchEvent& event);
  void lift(const Finger& finger, const TouchEvent& event);
  static Vec2 wayOf(Vec2 swipe, double seconds);
  float flown() const;
  bool isSlow() const;

  const bool zooms_;
  std::map<int, Finger> fingers_;
  bool wasTargetSeen_ = true;
  double thrown_ = 0;   // when a flick threw the map, by Clock::secondsAwake(); 0 once a finger has stopped it
  float thrownBy_ = 0;  // and how far
};
