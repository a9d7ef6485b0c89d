// Fingers on the screen. A press goes from front to back in drawing order; the first node that takes touches there gets
// it, with everything that the finger does until it is lifted. A container that scrolls may take a finger over from
// what lies inside it once the finger has moved a little: the inner node's touch is then cancelled.
#pragma once
#include <optional>

#include "platform/core/clock.h"
#include "platform/scene/touch_area.h"

class Touch {
 public:
  // What the window (or a scripted play) reports, and when the finger did it.
  static void began(int fingerId, Vec2 at, double when = Clock::seconds());
  static void moved(int fingerId, Vec2 at, double when = Clock::seconds());
  static void ended(int fingerId, Vec2 at, double when = Clock::seconds());
  static void cancelled(int fingerId);
  static void cancelAll();

  static void lookIfDue();      // notes what the player can press, if that may have changed; each frame calls it
  static void noteChanges();    // to be called before a picture is drawn: drawing forgets what has moved
  static Node* taker(Vec2 at);  // the node that would get a press there, or null
  // Whether a press there would count. If the player hasn't seen the node for long enough, it would do nothing.
  static bool isPressHeard(Node& taker, Vec2 at);
  static std::optional<Vec2> recentTap();  // where the player has just tapped, and may tap again

  enum class Refusal {
    NotSeen,     // the widget hadn't been there for long enough
    HasChanged,  // while the finger was down, the widget came to stand for something else
  };
  struct RefusedPress {
    Node& widget;
    Refusal why;
  };
  // Calls after each press that does nothing. The player must be told, or the game seems frozen.
  static void onRefused(const Handler<void(const RefusedPress&)>& call);

 private:
  static bool hasMoved(const Node& node, bool hasOuterMoved);
  static void lookNow();
  static void lift(int fingerId, TouchEvent::Kind kind);  // a Release or a Cancel
};
