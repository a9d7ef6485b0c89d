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

constexpr int64_t kBytesPerFrame = 4 << 20;     // a phone's graphics card takes these in a few milliseconds
constexpr int64_t kMostAhead = kBytesPerFrame;  // bytes that wait to be taken up; more would only fill the memory
constexpr unsigned kMostThreads = 3;            // each needs some 20 MB for a landscape

struct Job {
  Worker::Work work;
  Worker::TakeUp takeUp;  // empty once that is done
  int64_t bytes = 0;
  bool isDone = false;
};

struct State {
  // The threads change `next`, `busy`, `ahead`, and `bytes` and `isDone` of a job; all else is the main thread's. Jobs
  // stay in place.
  std::mutex mutex;
  std::condition_variable changed;
  std::deque<Job> jobs;
  size_t next = 0;    // the job that nobody has begun yet
  size_t busy = 0;    // threads at work
  int64_t ahead = 0;  // bytes that wait to be taken up
  bool isOver = false;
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
    next = 0;
    ahead = 0;
    isOver = false;
  }

  void run(Font::ByName fonts) {
    Font::useInThisThread(std::move(fonts));
    std::unique_lock lock(mutex);
    while (true) {
      if (next == jobs.size()) paint::Canvas::dropKept();
      changed.wait(lock, [this] { return isOver || (next < jobs.size() && ahead < kMostAhead); });
      if (isOver) return SDL_TLSCleanup();  // frees what the library noted about damaged files

      Job& job = jobs[next++];
      ++busy;
      lock.unlock();
      const int64_t bytes = job.work();
      lock.lock();
      job.bytes = bytes;
      ahead += bytes;
      job.isDone = true;
      --busy;
      if (isIdle()) changed.notify_all();
    }
  }

  // Whether no thread has anything to do for now.
  bool isIdle() const { return (next == jobs.size() || ahead >= kMostAhead) && busy == 0; }
  // Not only until the next job is done: on a busy machine it would take long to wake the main thread for each of them.
  void waitUntilIdle() {
    std::unique_lock lock(mutex);
    changed.wait(lock, [this] { return isIdle(); });
  }

  bool isDone(const Job& job) {
    std::lock_guard lock(mutex);
    return job.isDone;
  }

  void take(int64_t bytes, bool waits) {
    for (size_t i = 0; bytes > 0 && i < jobs.size(); ++i) {
      Job& job = jobs[i];
      if (!job.takeUp) continue;
      if (waits) waitUntilIdle();
      if (!isDone(job)) continue;
      if (!job.takeUp(bytes)) break;
      std::lock_guard lock(mutex);
      if (ahead >= kMostAhead) changed.notify_all();
      ahead -= job.bytes;
      job.work = {};
      job.takeUp = {};
    }

    std::lock_guard lock(mutex);
    for (; !jobs.empty() && !jobs.front().takeUp; --next) jobs.pop_front();
  }
};
UntilRestart<State> state;

}  // namespace

void Worker::add(Work work, TakeUp takeUp) {
  State& own = *state;  // the worker must not ask for it: the run may have ended by then
  if (own.threads.empty()) {
    for (unsigned i = std::clamp(std::thread::hardware_concurrency() / 2, 1u, kMostThreads); i > 0; --i)
      own.threads.emplace_back([&own, fonts = Font::makeForWorker()]() mutable { own.run(std::move(fonts)); });
  }
  std::lock_guard lock(own.mutex);
  own.jobs.push_back({std::move(work), std::move(takeUp)});
  own.changed.notify_all();
}

void Worker::takeUp() {
  if (state.exists()) state->take(kBytesPerFrame, Clock::steppedByHand());
}

void Worker::finish() {
  constexpr bool waits = true;
  if (state.exists()) state->take(INT64_MAX, waits);
}

void Worker::stop() {
  if (state.exists()) state->stop();
}

bool Worker::isIdle() { return !state.exists() || state->jobs.empty(); }
