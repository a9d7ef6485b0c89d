// Lets the scene live on for this long, in frames of this length.
#pragma once
#include "platform/core/clock.h"
#include "platform/scene/director.h"

inline void passTime(double seconds, double frame = 0.02) {
  for (; seconds > 0.001; seconds -= frame) {
    Clock::step(frame);
    Director::undrawnFrame(frame);
  }
}
