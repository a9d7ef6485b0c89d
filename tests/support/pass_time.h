// Lets time go by frame by frame: for a single long step the client would take itself to have slept.
#pragma once
#include <algorithm>

#include "platform/core/clock.h"

inline void passTime(double seconds) {
  constexpr double longest = 0.1;
  for (; seconds > 0; seconds -= longest) {
    Clock::step(std::min(seconds, longest));
    Clock::beginFrame();
  }
}
