// All clocks of the client. A test or a scripted play steps them by hand, so nothing has to sleep.
#pragma once
#include <cstdint>

class Clock {
 public:
  static int64_t now();       // device clock, whole Unix seconds
  static double wall();       // device clock, Unix seconds with their fraction
  static double seconds();    // monotonic, since the client started
  static double processor();  // processor time used by the process; only the stamp in a send frame needs it

  static void stepByHand(int64_t unixStart);  // from now on time stands still but for step()
  static void step(double seconds);
  static bool steppedByHand();
};
