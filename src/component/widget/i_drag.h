// Lets the player drag what stands on one place onto another one, which exchanges the two, or tap a place. Places are
// numbered from 1; the widgets change places, the numbers stay where they are.
//
//   IDrag drag_{{&post1, &post2, &post3}};
//   drag_.isOpen = handler(this, &X::isPostOpen);
//   drag_.onTap = handler(this, &X::onPost);
//   drag_.onSwap = handler(this, &X::onSwap);     // the team exchanges the two, and both are drawn anew; false: it can't
#pragma once
#include <vector>

#include "platform/core/handler.h"
#include "platform/scene/geometry.h"

class Node;
struct TouchEvent;

struct DragSwap {
  int from, to;
};

class IDrag : public Owner {
 public:
  explicit IDrag(std::vector<Node*> slots);
  IDrag(const IDrag&) = delete;

  Handler<bool(int)> isOpen;  // whether a place takes part; without this, all do
  Handler<void(int)> onTap;
  Handler<bool(const DragSwap&)> onSwap;
  Handler<void(int)> onHeld;  // called with the place that the player holds, and with 0 when he lets go
  // For places without room between them: the target is then the place under the finger alone. This is called with it,
  // or with 0 when there is none.
  Handler<void(int)> onTarget;

  Node& slot(int place) const { return *slots_[size_t(place) - 1]; }  // the widget that stands there now
  bool isBusy() const { return movingCount_ > 0; }

 private:
  int placeOf(const Node& slot) const;
  bool allows(int place) const { return !isOpen || isOpen(place); }
  Vec2 homeOf(int place) const { return homes_[size_t(place) - 1]; }
  void touched(const TouchEvent& event);
  void pickUp(const TouchEvent& event);
  void drag(const TouchEvent& event);
  void letGo();
  void drop(const TouchEvent& event);
  void exchange(int place, int target);
  void setTarget(int target);
  int targetOf(int place, Vec2 at) const;
  void sendHome(int place, float seconds);

  std::vector<Node*> slots_;
  std::vector<Vec2> homes_;
  Node* heldSlot_ = nullptr;
  int holdingFinger_ = 0;  // holds heldSlot_; the other thumb may lie on the same widget
  Vec2 grabOffset_;        // from the finger to the held widget
  int heldZ_ = 0;          // the widget's z before it was held
  int movingCount_ = 0;    // how many widgets are on their way home
  int target_ = 0;         // the place that onTarget was last called with
};
