#include "platform/scene/worker.h"

#include <SDL2/SDL_thread.h>

#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

#include "platform/core/clock.h"
#include "platform/core/until_restart.h"
#include "platform/scene/font.h"
#include "platform/scene/paint/canvas.h"

namespace {

constexpr int64_t kBytesPerFrame = 4 << 20;       // a phone's graphics card takes these in a few milliseconds
constexpr int64_t kMostWaiting = kBytesPerFrame;  // bytes to be taken up; more would only fill the memory
constexpr unsigned kMostThreads = 3;              // each needs some 20 MB for a landscape

struct Job {
  Worker::Work work;
  Worker::TakeUp takeUp;  // empty once that is done
  int64_t bytes = 0;
  bool isDone = false;
};

struct State {
  // The threads change `nextJob`, `busyThreads`, `waitingBytes`, and `bytes` and `isDone` of a job; all else is the main
  // thread's. Jobs stay in place.
  std::mutex mutex;
  std::condition_variable changed;
  std::deque<Job> jobs;
  size_t nextJob = 0;  // index of the first job that no thread has begun yet
  size_t busyThreads = 0;
  int64_t waitingBytes = 0;  // made, but not taken up yet
  bool isOver = false;       // the threads are to end
  std::vector<std::thread> threads;

  ~State() { stop(); }

  void stop() {
    {
      std::lock_guard lock(mutex);
      isOver = true;
    }
    changed.notify_all();
    for (std::thread& thread : std::exchange(threads, {})) thread.join();
    jobs.clear();
    nextJob = 0;
    waitingBytes = 0;
    isOver = false;
  }

  void run(Font::ByName fonts) {
    Font::useInThisThread(std::move(fonts));
    std::unique_lock lock(mutex);
    while (true) {
      if (nextJob == jobs.size()) paint::Canvas::freeKeptPixels();
      changed.wait(lock, [this] { return isOver || mayBegin(); });
      if (isOver) return SDL_TLSCleanup();  // frees what the library noted about damaged files

      Job& job = jobs[nextJob];
      ++nextJob;
      ++busyThreads;
      lock.unlock();
      const int64_t bytes = job.work();
      lock.lock();
      job.bytes = bytes;
      waitingBytes += bytes;
      job.isDone = true;
      --busyThreads;
      if (isIdle()) changed.notify_all();
    }
  }

  bool mayBegin() const { return nextJob < jobs.size() && waitingBytes < kMostWaiting; }
  // Whether no thread has anything to do for now.
  bool isIdle() const { return !mayBegin() && busyThreads == 0; }
  // The main thread waits for all jobs at once: on a busy machine it would take long to wake it after each of them.
  void waitUntilIdle() {
    std::unique_lock lock(mutex);
    changed.wait(lock, [this] { return isIdle(); });
  }

  bool isDone(const Job& job) {
    std::lock_guard lock(mutex);
    return job.isDone;
  }

  // Takes up what the threads have made, `bytes` at most. With `waits` they first finish the jobs that they can do now.
  void takeUpDone(int64_t bytes, bool waits) {
    for (size_t i = 0; bytes > 0 && i < jobs.size(); ++i) {
      Job& job = jobs[i];
      if (!job.takeUp) continue;
      if (waits) waitUntilIdle();
      if (!isDone(job)) continue;
      if (!job.takeUp(bytes)) break;  // subtracts what it takes up from `bytes`
      std::lock_guard lock(mutex);
      if (waitingBytes >= kMostWaiting) changed.notify_all();  // the threads have waited for room
      waitingBytes -= job.bytes;
      job.work = {};
      job.takeUp = {};
    }

    std::lock_guard lock(mutex);
    while (!jobs.empty() && !jobs.front().takeUp) {
      jobs.pop_front();
      --nextJob;
    }
  }
};
UntilRestart<State> state;

}  // namespace

void Worker::add(Work work, TakeUp takeUp) {
  State& current = *state;  // the threads must not use `state`: it may stand for a later run of the client by then
  if (current.threads.empty()) {
    const unsigned count = std::clamp(std::thread::hardware_concurrency() / 2, 1u, kMostThreads);
    for (unsigned i = 0; i < count; ++i)
      current.threads.emplace_back(
          [&current, fonts = Font::makeForWorker()]() mutable { current.run(std::move(fonts)); });
  }
  std::lock_guard lock(current.mutex);
  current.jobs.push_back({std::move(work), std::move(takeUp)});
  current.changed.notify_all();
}

void Worker::takeUp() {
  const bool waits = Clock::steppedByHand();  // so that tests see the same each time
  if (state.exists()) state->takeUpDone(kBytesPerFrame, waits);
}

void Worker::finish() {
  constexpr bool waits = true;
  if (state.exists()) state->takeUpDone(INT64_MAX, waits);
}

void Worker::stop() {
  if (state.exists()) state->stop();
}

bool Worker::isIdle() { return !state.exists() || state->jobs.empty(); }
