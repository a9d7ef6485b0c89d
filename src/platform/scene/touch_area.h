// Touches as a node sees them: what it hears of fingers, what a press on it is for, and where it takes them at all.
#pragma once
#include <string>
#include <vector>

#include "platform/core/handler.h"
#include "platform/scene/geometry.h"

class Node;

struct TouchEvent {
  enum Kind : uint8_t { Press, Move, Release, Cancel } kind;  // lifted outside of the node is a cancel, too
  int finger;                                                 // 0, 1 ...; the two of a pinch are 0 and 1
  Vec2 start, last, at;  // world points: of the press, of the event before this one, now
  Node* node;            // that took the finger
  // Whether the press counts, by how long the player has seen what lies there: in any case, only if it is safe
  // (TouchArea::isSafe), or not at all, since he meant something else or only holds the phone.
  enum Aim : uint8_t { Sure, SafeOnly, Missed } aim = Sure;
  double when = 0;  // s, by Clock::seconds(): when the finger did it. A client that has stalled hears of it later
  Vec2 moved() const { return at - last; }
  static constexpr float slip = 16;  // a thumb that moves less still presses what can't be dragged
  Vec2 meant() const { return (at - start).length() < slip ? start : at; }
  int swiped(float least) const {  // 1 to the right, -1 to the left, 0: not as far as that
    const float way = at.x - start.x;
    return std::abs(way) < least ? 0 : way > 0 ? 1 : -1;
  }
};

// What the player reads beside a widget before he presses it, apart from its title and what it is wired with. To be set
// each time that the widget is drawn:
//
//   upBtn.setPressContext({.of = {part.id}, .level = part.level});
//
// If this changes by itself while the finger is down, the press does nothing. So the handler may use the state at the
// time of its call: it is what he has read. What costs gold is wired with its offer instead (offer_button.h).
struct PressContext {
  std::vector<int64_t> of = {};  // what it is about
  int64_t level = 0;             // or an amount that rises with what he does: the next level is still the same thing
  int64_t gold = 0;              // likewise, but something free that now costs gold is another thing
  bool operator==(const PressContext&) const = default;
};

// What a press on a node is for: what it calls, and what the player reads on the node and beside it.
struct Purpose {
  Handler<void(const TouchEvent&)> call;
  std::string title;             // of a button, without its numbers; one without words is told by its name
  const Node* widget = nullptr;  // of a kind that answers by itself, such as a tick box
  PressContext context;
  int64_t around = 0;  // what the panels around it are about (PressContext::of), as one number

  static Purpose of(const Node& node);
  bool isNothing() const { return !call && !widget; }
  bool operator==(const Purpose& o) const { return isSameOffer(o) && context == o.context; }
  bool isSameOffer(const Purpose& before) const;  // perhaps at another level or price
};

// What a node knows of touches.
struct TouchArea {
  bool enabled = false;
  bool isBlocked = false;  // for now it answers nothing, and lets no finger through to what lies behind it
  Size margin;
  Handler<void(const TouchEvent&)> call;
  PressContext context;
  bool isSafe = false;  // a press decides nothing: it closes, turns a page, opens or shows something, or only gives
  Purpose pressedFor;   // what a finger came down for
  Handler<bool(const TouchEvent&)> watcher;
};
