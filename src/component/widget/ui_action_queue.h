// Shows that take turns: each begins when the one before it has said that it is over, after a short pause.
//
//   queue.push(handler(this, &X::turnCard, 1));
//   ... queue.actionComplete();                    // by whoever was running
//
// For those that need the whole screen there is the EffectQueueManager.
#pragma once
#include <deque>

#include "platform/core/handler.h"

class UIActionQueue : public Owner {
 public:
  Handler<void()> onComplete;  // called after each show
  void push(const Handler<void()>& action);
  bool isRunning() const { return isRunning_; }
  void actionComplete();

 private:
  void runNext();

  std::deque<Handler<void()>> waiting_;
  bool isRunning_ = false;
};
