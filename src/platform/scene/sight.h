// What the player has seen: which things could be pressed where, during the last moments. With it the touch layer tells
// whether he meant what lies under his finger. If the client stalls, it hears of a tap only afterwards, but the player
// made it on the picture from before the stall. So times are those of Clock::secondsAwake(), which leaves out stalls.
#pragma once
#include <deque>

#include "platform/scene/touch_area.h"

class Sight {
 public:
  static constexpr double glance = 0.35;  // s that a new thing must lie there before the player has seen it
  static constexpr double kept = 2;       // s; what has lain there for longer counts as there from the start

  void look(const Node& scene);  // notes what can be pressed where
  // Whether another look is due though nothing has moved: the player has done something, or what he could press has
  // lost its handler.
  bool isOutdated() const;
  double lastLook() const { return pictures_.empty() ? -1e9 : pictures_.back().when; }
  const PressMeaning& at(Vec2 place) const { return pictures_.back().at(place); }

  // Since when the same thing has lain at a place. With `mayHaveBeenAway` it counts as the same even if nothing lay
  // there for a moment.
  struct Found {
    double since, away;   // Clock::secondsAwake() when it came, and secondsAway() at that time
    bool isPlayersDoing;  // it came there with his tap, or the answer to that
  };
  Found find(Vec2 place, bool mayHaveBeenAway) const;

 private:
  struct Thing {
    Rect where;
    PressMeaning meaning;
  };
  struct Picture {
    double when, away;          // as in Found
    bool isPlayersDoing;        // the player has caused something since the picture before
    double lastDeed;            // when he last caused something
    std::vector<Thing> things;  // front to back
    const PressMeaning& at(Vec2 place) const;
  };
  static void add(const Node& node, const Rect& outer, std::vector<Thing>& things);
  static void addOwn(const Node& node, const Rect& window, std::vector<Thing>& things);

  std::deque<Picture> pictures_;  // the latest one last; each counts until the next
  unsigned playerActions_ = 0;    // Cause::playerActions() at the last look
};
