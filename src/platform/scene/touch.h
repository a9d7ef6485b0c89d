// Fingers. World points: x from the left edge of what is seen, y up.
#pragma once
#include "platform/scene/geometry.h"

struct TouchListener {
  virtual ~TouchListener() = default;
};

// What the window (or a scripted play) reports.
class Touch {
 public:
  static void began(int finger, Vec2 at);
  static void moved(int finger, Vec2 at);
  static void ended(int finger, Vec2 at);
  static void cancelled(int finger);
  // Which widget would take a press there; none when it would pass through to nothing.
  static class Node* taker(Vec2 at);
};
