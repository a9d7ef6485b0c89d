// Fingers on the screen. A press goes from front to back in drawing order; the first node that takes touches there gets
// it, with everything that the finger does until it is lifted. A container that scrolls may take a finger over from
// what lies inside it once the finger has moved a little: the inner node's touch is then cancelled.
#pragma once
#include <optional>

#include "platform/core/handler.h"
#include "platform/scene/geometry.h"
#include "platform/scene/sight.h"

class Node;

struct TouchEvent {
  enum Kind : uint8_t { Press, Move, Release, Cancel } kind;  // lifted outside of the node is a cancel, too
  int finger;                                                 // 0, 1 ...; the two of a pinch are 0 and 1
  Vec2 start, last, at;  // world points: of the press, of the event before this one, now
  Node* node;            // that took the finger
  // Whether the press counts, by how long the player has seen what lies there: in any case, only if it is safe
  // (TouchArea::isSafe), or not at all, since he meant something else.
  enum Aim : uint8_t { Sure, SafeOnly, Missed } aim = Sure;
  Vec2 moved() const { return at - last; }
  int swiped(float least) const;  // 1 to the right, -1 to the left, 0: not as far as that
};

// What a node knows of touches.
struct TouchArea {
  bool enabled = false;
  bool isBlocked = false;  // for now it answers nothing, and lets no finger through to what lies behind it
  Size margin;
  Handler<void(const TouchEvent&)> call;
  Reading reading;
  bool isSafe = false;  // a press decides nothing: it closes, turns a page, opens or shows something, or only gives
  Purpose pressedFor;   // what a finger came down for
  Handler<bool(const TouchEvent&)> watcher;
};

class Touch {
 public:
  // What the window (or a scripted play) reports.
  static void began(int finger, Vec2 at);
  static void moved(int finger, Vec2 at);
  static void ended(int finger, Vec2 at);
  static void cancelled(int finger);

  static void look();           // at what there is to touch; with each frame
  static void noteChanges();    // to be called before a picture is drawn: drawing forgets what has moved
  static Node* taker(Vec2 at);  // who would get a press there
  static bool isPressHeard(Node& taker, Vec2 at);
  static std::optional<Vec2> recentTap();  // where the player has just tapped, and may tap again

  // Hears of each press that isn't taken. It must be shown, or the game seems frozen.
  enum class Refusal { NotSeen, ReadsOtherwise };
  static void onRefused(const Handler<void(const std::pair<Node&, Refusal>&)>& call);

 private:
  static bool hasMoved(const Node& node, bool outer);
  static void lookNow();
  static void lift(int finger, TouchEvent::Kind kind);
};
