// All clocks of the client. They begin with the device's and go on evenly from there: who sets its clock meanwhile
// neither stops a building nor cuts the link. A test or a scripted play steps them by hand, so nothing has to sleep.
#pragma once
#include <cstdint>

class Clock {
 public:
  static int64_t now();     // whole Unix seconds
  static double wall();     // Unix seconds with their fraction
  static double seconds();  // since the client started
  // The same without the time in which the client was away, as while the phone sleeps or shows a call. Who waits for
  // something that the client must do itself counts by it: read an answer, draw a picture.
  static double awake() { return seconds() - away(); }
  static double away();
  static constexpr double longestFrame = 0.25;  // a gap between two frames that is longer counts as away
  static void frame();                          // begins

  static double processor();  // processor time used by the process; only the stamp in a send frame needs it

  static void stepByHand(int64_t unixStart);  // from now on time stands still but for step()
  static void step(double seconds);
  static bool steppedByHand();
};
