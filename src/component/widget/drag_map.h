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
  explicit DragMap(size_t fingers) : mostFingers_(fingers) {}
  void onEnter() override;  // takes the size of what is seen

  // All in world units.
  virtual bool hold() = 0;         // a finger stops what moves by itself; true if something did
  virtual void drag(Vec2 by) = 0;  // the ground stays under the finger
  virtual void pinch(float /*factor*/, Vec2 /*around*/) {}
  virtual Vec2 glide(Vec2 way) = 0;  // a flick carries the ground on by `way` in glideTime; yields how far it can go
  virtual void tap(Vec2 at) = 0;
  // False if the player has had no time to see what he taps: the tap may show something then, but decides nothing.
  bool isMeant() const { return isMeant_; }
  static constexpr float glideTime = 0.8f;

 private:
  bool onTouch(const TouchEvent& event);
  void move(const TouchEvent& event);
  void lift(const TouchEvent& event);
  Vec2 wayOf(const TouchEvent& event) const;
  bool isSlow() const;

  size_t mostFingers_;
  std::map<int, Vec2> fingers_;  // on the map
  bool pinched_ = false;         // since the first of them went down
  bool isStopped_ = false;       // the first finger came to stop the map, not to tap
  bool isMeant_ = true;
  double began_ = 0;    // when the client heard of the first finger
  double pressed_ = 0;  // when that came down
  double thrown_ = 0;   // when a flick threw the map last
  float thrownBy_ = 0;
};
