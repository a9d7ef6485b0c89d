// Calls functions as time passes. Time is scaled: a battle replay runs everything at 1.6 or 2 times the speed.
#pragma once
#include <cstdint>

#include "platform/core/handler.h"

class Scheduler {
 public:
  using Call = Handler<void(float)>;  // gets the scaled seconds since its last call
  using Id = uint64_t;

  // Calls every `seconds`, 0 = every frame. At most once a frame: what a long frame missed is not made up for.
  static Id add(const Call& call, double seconds = 0);
  static void remove(Id id);

  // For the main loop, once a frame each. What is added after beginFrame(), as by a finger or by one of the calls, waits
  // for the next frame.
  static void beginFrame();
  static void callDue(double realSeconds);

  static double timeScale();
  static void setTimeScale(double scale);
};
