#include "component/widget/ui_action_queue.h"

#include "framework/timer_manager.h"

void UIActionQueue::push(const Handler<void()>& action) {
  waiting_.push_back(action);
  if (!isRunning_) runNext();
}

void UIActionQueue::actionComplete() {
  constexpr double pause = 30;  // ms
  TimerManager::addOnce(pause, handler(this, [this] {
                          if (onComplete) onComplete();
                          runNext();
                        }));
}

// Leaves out shows whose owner is gone: he would never say that they are over.
void UIActionQueue::runNext() {
  while (!waiting_.empty() && !waiting_.front()) waiting_.pop_front();
  isRunning_ = !waiting_.empty();
  if (!isRunning_) return;

  Handler<void()> action = waiting_.front();
  waiting_.pop_front();
  action();
}
