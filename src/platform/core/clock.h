// All clocks of the client. They start at the device's time and run evenly: setting the device's clock later neither
// stops a building nor cuts the link. A test or a scripted play steps them by hand, so nothing has to sleep.
#pragma once
#include <cstdint>

class Clock {
 public:
  static int64_t now();        // whole Unix seconds
  static double preciseNow();  // Unix seconds with their fraction
  static double seconds();     // since the client started

  // The part of seconds() that went by without a frame, as while the phone sleeps or shows a call.
  static double secondsAway();
  // What it was when the frame before this one began. The touches that this frame is told of came after that.
  static double secondsAwayBeforeLastFrame();
  // For timing what the client must do itself, such as reading an answer or drawing a picture, and how long the player
  // has seen something.
  static double secondsAwake() { return seconds() - secondsAway(); }

  static void beginFrame();  // to be called when a frame begins
  // A frame counts for no more seconds than this; the rest counts as away. So after a stall, what moves or waits goes
  // on where the player has last seen it. The two frames before decide: where all are long, each counts in full, or the
  // game would be slow.
  static double frameLimit();

  // Seconds of processor time that the client has used: the stamp of messages to the server.
  static double processorTime();
  // Seconds for which the calling thread has worked, without those in which it slept or waited. stepByHand() doesn't
  // change it.
  static double threadTime();

  // From now on time passes by step(). Still, each reading of seconds() is a little later than the last one, as on a
  // device.
  static void stepByHand(int64_t unixStart);
  static void step(double seconds);
  static bool steppedByHand();
  // The device's own seconds, even while time is stepped by hand. They never jump, and go on while the device sleeps.
  static double steady();
};
