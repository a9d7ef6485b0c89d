// Lets time go by frame by frame: in one step the client would sleep through it.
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
