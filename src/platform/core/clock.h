// All clocks of the client. They start at the device's time and run evenly: setting the device's clock later neither
// stops a building nor cuts the link. A test or a scripted play steps them by hand, so nothing has to sleep.
#pragma once
#include <cstdint>

class Clock {
 public:
  static int64_t now();     // whole Unix seconds
  static double wall();     // Unix seconds with their fraction
  static double seconds();  // since the client started
  // The same without the time in which the client was away, as while the phone sleeps or shows a call. For timing what
  // the client must do itself, such as reading an answer or drawing a picture, and how long the player has seen that.
  static double awake() { return seconds() - away(); }
  static double away();
  // What the time since the last frame counts at most when a frame begins; the rest counts as away. A frame that is much
  // longer than one of the two before it belongs to a stall and hardly counts: what moves or waits goes on where the
  // player has last seen it. Where all frames are long they do count, or the game would be slow.
  static double longestFrame();
  static void frame();  // to be called when a frame begins

  static double processor();  // processor time used by the process, for the stamp of messages to the server

  static void stepByHand(int64_t unixStart);  // from now on time stands still between calls of step()
  static void step(double seconds);
  static bool steppedByHand();
};
