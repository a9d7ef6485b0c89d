// Runs calls one by one with a pause after each, so that heavy work such as building chat lines is spread over frames.
#pragma once
#include <deque>

#include "platform/core/handler.h"

class FrameQueue : public Owner {
 public:
  // Fewer than maxSize calls wait (0 = any number): the oldest makes room for the newest.
  explicit FrameQueue(double seconds = 0.3, size_t maxSize = 0) : pause_(seconds), maxSize_(maxSize) {}

  // Runs the call at once, and then starts a timer. While that runs, calls wait: each tick runs one, and the timer
  // stops when none is left. The first call may push another before the timer starts: that one runs at once, too.
  void push(const Handler<void()>& call);
  void clear() { waiting_.clear(); }

 private:
  void runNext();

  std::deque<Handler<void()>> waiting_;
  double pause_;  // s
  size_t maxSize_;
  bool isTimerRunning_ = false;
};
