// Lets the client's clock run on, in steps as short as frames: after a single long one the client would believe that it
// had slept. Nothing else happens meanwhile.
#pragma once
#include <algorithm>

#include "platform/core/clock.h"

inline void stepClock(double seconds) {
  constexpr double longestFrame = 0.1;
  for (; seconds > 0; seconds -= longestFrame) {
    Clock::step(std::min(seconds, longestFrame));
    Clock::beginFrame();
  }
}
