// Fingers on the screen. A press goes from front to back in drawing order; the first node that takes touches there gets
// it, with everything that the finger does until it is lifted. A container that scrolls may take a finger over from
// what lies inside it once the finger has moved a little: the inner node's touch is then cancelled.
#pragma once
#include "platform/core/handler.h"
#include "platform/scene/geometry.h"

class Node;

struct TouchEvent {
  enum Kind : uint8_t { Press, Move, Release, Cancel } kind;  // lifted outside of the node is a cancel, too
  int finger;                                                 // 0, 1 ...; the two of a pinch are 0 and 1
  Vec2 start, last, at;  // world points: of the press, of the event before this one, now
  Node* node;            // that took the finger
  Vec2 moved() const { return at - last; }
};

// What a node knows of touches.
struct TouchArea {
  bool enabled = false;
  Size margin;
  Handler<void(const TouchEvent&)> call, began;  // a finger keeps the call that it came down for, whatever changes under it
  Handler<bool(const TouchEvent&)> watcher;
  bool swallows = false;
  Vec2 start, at;  // of the latest finger; a scripted press leaves them as they are
};

// While one of these stands, what changes on the screen is the player's own doing.
class PlayersHand {
 public:
  PlayersHand() { ++depth; }
  ~PlayersHand() { --depth; }
  PlayersHand(const PlayersHand&) = delete;
  static bool acts() { return depth > 0; }

 private:
  static inline int depth = 0;
};

class Touch {
 public:
  // What the window (or a scripted play) reports.
  static void began(int finger, Vec2 at);
  static void moved(int finger, Vec2 at);
  static void ended(int finger, Vec2 at);
  static void cancelled(int finger);

  static Node* taker(Vec2 at);  // who would get a press there
  // Who taps twice means what he has tapped, not what his first tap has brought there: a closed question bares a button.
  static bool isUncovered(const Node& node, Vec2 at);

 private:
  static void lift(int finger, TouchEvent::Kind kind);
};
