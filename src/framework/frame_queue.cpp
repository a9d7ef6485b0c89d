#include "framework/frame_queue.h"

#include "framework/timer_manager.h"

void FrameQueue::push(const Handler<void()>& call) {
  if (isTimerRunning_) {
    waiting_.push_back(call);
    if (maxSize_ && waiting_.size() >= maxSize_) waiting_.pop_front();
    return;
  }
  std::weak_ptr<void> alive = life();  // the call may delete this queue
  call();
  if (alive.expired()) return;
  isTimerRunning_ = true;
  TimerManager::add(pause_ * 1000, handler(this, &FrameQueue::runNext));
}

void FrameQueue::runNext() {
  std::weak_ptr<void> alive = life();
  if (!waiting_.empty()) {
    Handler<void()> call = waiting_.front();
    waiting_.pop_front();
    call();
    if (alive.expired()) return;
  }
  if (!waiting_.empty()) return;
  isTimerRunning_ = false;
  TimerManager::remove(handler(this, &FrameQueue::runNext));
}
