// Touches as a node sees them: what it hears of fingers, what a press on it is for, and where it takes them at all.
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "platform/core/handler.h"
#include "platform/scene/geometry.h"

class Node;

struct TouchEvent {
  // A finger that is lifted outside of the node gives a Cancel, not a Release.
  enum Kind : uint8_t { Press, Move, Release, Cancel } kind;
  int finger;  // counted from 0; the two of a pinch are 0 and 1
  // In world space: where the finger came down, where it was at the event before, and where it is.
  Vec2 start, last, at;
  Node* node;  // the one that hears this
  // Whether the press counts. That depends on how long the player has seen what lies there (sight.h).
  enum Aim : uint8_t {
    Sure,
    HarmlessOnly,  // only where it decides nothing (TouchArea::isHarmless)
    Missed,        // not at all: the player meant something else, or only holds the phone
  } aim = Sure;
  // When the finger did it, in seconds by Clock::seconds(). A client that has stalled hears of it later.
  double when = 0;

  // The finger was lifted, or something else takes it now: the node hears no more of it.
  bool isOver() const { return kind == Release || kind == Cancel; }
  Vec2 moved() const { return at - last; }  // since the event before
  static constexpr float slip = 16;         // a thumb that moves less still presses what can't be dragged
  Vec2 meantPlace() const { return (at - start).length() < slip ? start : at; }  // leaves out such a slip
  // 1: to the right, -1: to the left, 0: less than `least` to either side.
  int swipeDirection(float least) const {
    const float distance = at.x - start.x;
    if (std::abs(distance) < least) return 0;
    return distance > 0 ? 1 : -1;
  }
};

// What a widget shows apart from its title, such as the level of the thing that its button raises. The player reads it
// before he presses, so code tells it to the widget each time that it draws it:
//
//   upBtn.dropPressIfChanged({.key = {part.id}, .level = part.level});
//
// If this changes by itself while the finger is down, the press does nothing. So the handler may use the state at the
// time of its call: it is what the player has read. What costs gold is wired with its offer instead (offer_button.h).
struct PressSubject {
  std::vector<int64_t> key = {};  // ids, or other numbers that tell this thing from the next
  // Its level, or an amount that the player raises. At another level it is still the same thing.
  int64_t level = 0;
  // What it costs. At another price it is still the same thing, unless it was free before.
  int64_t gold = 0;
  bool operator==(const PressSubject&) const = default;
};

// What a press on a node means to the player: what it calls, and what he reads on the node and beside it.
struct PressMeaning {
  Handler<void(const TouchEvent&)> call = {};
  std::string title = {};        // a button's title without its numbers, or else its name
  const Node* widget = nullptr;  // the node itself if it answers without a call, as a tick box does
  PressSubject subject = {};
  int64_t outerKeys = 0;  // those of the panels around the node (PressSubject::key), as one number

  static PressMeaning of(const Node& node);
  bool isNothing() const { return !call && !widget; }
  bool operator==(const PressMeaning& o) const { return isSameOffer(o) && subject == o.subject; }
  bool isSameOffer(const PressMeaning& before) const;  // even if the level or the price is another one
};

// What a node knows of touches.
struct TouchArea {
  std::optional<bool> isSwitchedOn;  // Node::setTouchEnabled. None: fingers reach the node if it has a handler
  bool isDead = false;               // a press does nothing for now, and doesn't reach what lies behind the node either
  Size margin;                       // by how much the area is wider and higher than the node
  Handler<void(const TouchEvent&)> call;
  PressSubject subject;
  bool isHarmless = false;  // a press decides nothing: it closes, turns a page, opens or shows something, or only gives
  PressMeaning pressed;     // what a press meant when the finger came down
  Handler<bool(const TouchEvent&)> watcher;  // Node::watchTouches; returns FollowsFinger

  bool isEnabled() const { return isSwitchedOn.value_or(call.function().type != nullptr); }
  bool takesPresses() const { return isEnabled() || isDead; }
  // Where a node of this size takes fingers, in its own space.
  Rect around(Size node) const {
    return {-margin.width / 2, -margin.height / 2, node.width + margin.width, node.height + margin.height};
  }
};
