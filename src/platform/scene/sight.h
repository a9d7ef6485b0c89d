// What the player has seen: which things could be pressed where, during the last moments. From this the touch layer
// knows whether he meant what lies under his finger. If the client stalls, it hears of a tap only afterwards, but the
// player made it on the picture from before the stall. So times are those of Clock::secondsAwake(), which leaves out
// stalls.
#pragma once
#include <deque>

#include "platform/scene/touch_area.h"

class Sight {
 public:
  static constexpr double glance = 0.35;  // s that a new thing must lie there before the player has seen it
  static constexpr double memory = 2;     // s; what has lain there for longer counts as there from the start

  void look(const Node& scene);  // notes what can be pressed where
  // Whether another look is due though nothing has moved: the player has done something, or what he could press has
  // lost its handler.
  bool isOutdated() const;
  double lastLook() const { return snapshots_.empty() ? -1e9 : snapshots_.back().when; }
  const PressMeaning& at(Vec2 place) const { return snapshots_.back().at(place); }

  // When the thing that lies at a place came there. With `ignoresGaps` it counts as the same thing even if nothing lay
  // there for a moment.
  struct Arrival {
    double since, secondsAway;  // Clock::secondsAwake() and Clock::secondsAway() at that time
    bool isCausedByPlayer;      // the thing came with the player's tap, or with the answer to that
  };
  Arrival arrivalAt(Vec2 place, bool ignoresGaps) const;

 private:
  struct Thing {
    Rect area;
    PressMeaning meaning;
  };
  struct Snapshot {
    double when, secondsAway;   // Clock::secondsAwake() and Clock::secondsAway()
    bool isCausedByPlayer;      // the player has caused something since the snapshot before
    double lastPlayerAction;    // when he last caused something
    std::vector<Thing> things;  // front to back
    const PressMeaning& at(Vec2 place) const;
  };
  static void addBranch(const Node& node, const Rect& outerWindow, std::vector<Thing>& things);
  static void addNode(const Node& node, const Rect& window, std::vector<Thing>& things);

  std::deque<Snapshot> snapshots_;  // the latest one last; each counts until the next
  unsigned playerActions_ = 0;      // Cause::playerActions() at the last look
};
