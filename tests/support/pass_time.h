// Lets time go by frame by frame: in one step the client would sleep through it.
#pragma once
#include <algorithm>

#include "platform/core/clock.h"

inline void passTime(double seconds) {
  for (; seconds > 0; seconds -= Clock::longestFrame) {
    Clock::step(std::min(seconds, Clock::longestFrame));
    Clock::frame();
  }
}
