// What the player has seen: which things could be pressed where, during the last moments.
#pragma once
#include <deque>
#include <string>
#include <vector>

#include "platform/core/handler.h"
#include "platform/scene/geometry.h"

class Node;
struct TouchEvent;

// What the player reads beside a widget before he presses it, apart from its title and what it is wired with. To be set
// each time that the widget is drawn:
//
//   upBtn.setReading({.of = {part.id}, .level = part.level});
//
// If this changes by itself while the finger is down, the press does nothing. So the handler may use the state at the
// time of its call: it is what he has read. What costs gold is wired with its offer instead (offer_button.h).
struct Reading {
  std::vector<int64_t> of = {};  // what it is about
  int64_t level = 0;             // or an amount that rises with what he does: the next level is still the same thing
  int64_t gold = 0;              // likewise, but something free that now costs gold is another thing
  bool operator==(const Reading&) const = default;
};

// What a press on a node is for: what it calls, and what the player reads on the node and beside it.
struct Purpose {
  Handler<void(const TouchEvent&)> call;
  std::string title;             // of a button, without its numbers; one without words is told by its name
  const Node* widget = nullptr;  // of a kind that answers by itself, such as a tick box
  Reading reading;
  int64_t around = 0;  // what the panels around it are about (Reading::of), as one number

  static Purpose of(const Node& node);
  bool isNothing() const { return !call && !widget; }
  bool operator==(const Purpose& o) const { return isSameOffer(o) && reading == o.reading; }
  bool isSameOffer(const Purpose& before) const;  // perhaps at another level or price
};

class Sight {
 public:
  static constexpr double glance = 0.35;  // s that a new thing must lie there before the player has seen it
  static constexpr double kept = 2;       // s; what has lain there for longer counts as there from the start

  void look(const Node& scene);
  bool isOutdated() const;  // even if nothing has moved: the player has done something, or a press has no handler now
  double last() const { return pictures_.empty() ? -1e9 : pictures_.back().when; }
  const Purpose& at(Vec2 place) const { return pictures_.back().at(place); }

  // Since when the same thing has lain at a place. If the player has tapped it, it may have been away for a moment.
  struct Found {
    double since;
    bool isPlayersDoing;  // it came there with his tap, or the answer to that
  };
  Found find(Vec2 place, bool hasTapped) const;

 private:
  struct Thing {
    Rect where;
    Purpose purpose;
  };
  struct Picture {
    double when;
    bool isPlayersDoing;        // something that the player has caused has happened since the picture before
    double hisLast;             // when that was last so
    std::vector<Thing> things;  // front to back
    const Purpose& at(Vec2 place) const;
  };
  static void add(const Node& node, const Rect& outer, std::vector<Thing>& things);
  static void addOwn(const Node& node, const Rect& window, std::vector<Thing>& things);

  std::deque<Picture> pictures_;  // the latest one last; each counts until the next
  unsigned deeds_ = 0;
};
