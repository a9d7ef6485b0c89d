// Delayed and repeated calls, in milliseconds of scaled time: a battle replay runs all timers faster.
//
//   TimerManager::addOnce(300, handler(this, &X::hide));
//
// A timer is known by its owner and function: adding it again replaces it and starts its delay anew. It ends with its
// owner; leaving a game state ends all timers.
#pragma once
#include "platform/core/handler.h"

class TimerManager {
 public:
  // `count` calls, by default without end; 0 only removes. 0 ms = every frame. At most one call a frame.
  static void add(double ms, const Handler<void()>& call, int count = -1);
  static void addOnce(double ms, const Handler<void()>& call) { add(ms, call, 1); }
  static void remove(const AnyHandler& call);
  static void finalize();  // ends all timers
};
