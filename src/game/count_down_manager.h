// Countdowns in whole seconds against the server's clock, which this service keeps going between the server's answers.
//
//   CountDownManager::add(60, handler(this, &X::onSecond));   // onSecond(int secondsLeft)
//
// Known by owner and function, like timers. The last call carries 0, or less when the clock was put forward.
#pragma once
#include "platform/core/handler.h"

class CountDownManager {
 public:
  // Sets the server's clock to the device's time and ends all countdowns. Every game state begins with this.
  static void init();
  static void setServerTime(double time);  // to be called whenever the server tells its time

  // How long the client was in the background since setServerTime, and whether that is so long that the player has to log
  // in again.
  static double secondsAway();
  static bool isLoginExpired();

  static void add(double seconds, const Handler<void(int)>& onTick);
  static void remove(const AnyHandler& onTick);
};
