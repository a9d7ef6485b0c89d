// What the player has seen: which things could be pressed where, during the last moments.
#pragma once
#include <deque>
#include <string>
#include <vector>

#include "platform/core/handler.h"
#include "platform/scene/geometry.h"

class Node;
struct TouchEvent;

// What he reads beside a widget that he presses, besides its title and what it is wired with. Told each time it is drawn:
//
//   upBtn.setReading({.of = {part.id}, .level = part.level});
//
// A finger that came down for something else than it is lifted from does nothing. So the handler may read the state when
// it is called: that is what he has read. What costs gold is wired with its offer instead (offer_button.h).
struct Reading {
  std::vector<int64_t> of = {};  // what it is about
  int64_t level = 0;             // or an amount that rises with what he does: the next one is no other thing to him
  int64_t gold = 0;              // likewise; but what was free and costs gold is another thing
  bool operator==(const Reading&) const = default;
};

// What a press on a node is for: what it calls, and what the player reads on the node and beside it.
struct Purpose {
  Handler<void(const TouchEvent&)> call;
  std::string title;             // of a button, without its numbers; one without words is told by its name
  const Node* widget = nullptr;  // of a kind that answers by itself, as a tick box
  Reading reading;
  int64_t around = 0;  // what a panel is about, all its widgets are about

  static Purpose of(const Node& node);
  bool isNothing() const { return !call && !widget; }
  bool operator==(const Purpose& o) const { return isSameOffer(o) && reading == o.reading; }
  bool isSameOffer(const Purpose& before) const;  // perhaps at another level or price
};

class Sight {
 public:
  static constexpr double glance = 0.35;  // s, before which nobody has seen that another thing is there
  static constexpr double kept = 2;       // s; what has lain there for longer counts as there from the start

  void look(const Node& scene);
  bool isOutdated() const;  // though nothing has moved: the player has done something, or who answered is gone
  double last() const { return pictures_.empty() ? -1e9 : pictures_.back().when; }
  const Purpose& at(Vec2 place) const { return pictures_.back().at(place); }

  // What lies at a place, and since when. To who has tapped it before, it is the same when it was away for a moment.
  struct Found {
    double since;
    bool isHisDoing;  // it came there with his tap, or the answer to that
  };
  Found find(Vec2 place, bool hasTapped) const;

 private:
  struct Thing {
    Rect where;
    Purpose purpose;
  };
  struct Picture {
    double when;
    bool isHisDoing;            // something that the player has caused has happened since the picture before
    double hisLast;             // when that was so last
    std::vector<Thing> things;  // front to back
    const Purpose& at(Vec2 place) const;
  };
  static void add(const Node& node, const Rect& outer, std::vector<Thing>& things);
  static void addOwn(const Node& node, const Rect& window, std::vector<Thing>& things);

  std::deque<Picture> pictures_;  // the latest one last; each counts until the next
  unsigned deeds_ = 0;
};
