#include "platform/scene/picture_work.h"

#include <SDL2/SDL_thread.h>

#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

#include "platform/core/clock.h"
#include "platform/core/log.h"
#include "platform/core/per_run.h"
#include "platform/scene/font.h"
#include "platform/scene/pictures.h"

namespace {

constexpr int64_t pixelsPerFrame = 1 << 20;    // 4 MB, which a phone's graphics card takes in a few milliseconds
constexpr int64_t mostPixelsAhead = 12 << 20;  // made and not yet taken up

struct Job {
  PictureWork::Order order;
  Image made = {};
  bool isMade = false;
  int rowsTaken = 0;
};

struct State {
  // The worker changes what is `made` of a job and `next`; all else is the main thread's. Jobs stay in place.
  std::mutex mutex;
  std::condition_variable changed;
  std::deque<Job> jobs;
  size_t next = 0;
  int64_t ahead = 0;
  bool isOver = false;
  std::thread worker;

  ~State() { stop(); }

  void stop() {
    if (worker.joinable()) {
      {
        std::lock_guard lock(mutex);
        isOver = true;
      }
      changed.notify_all();
      worker.join();
    }
    jobs.clear();
    next = 0, ahead = 0, isOver = false;
  }

  void work(Font::All fonts) {
    Font::use(std::move(fonts));
    std::unique_lock lock(mutex);
    while (true) {
      changed.wait(lock, [this] { return isOver || (next < jobs.size() && ahead < mostPixelsAhead); });
      if (isOver) return SDL_TLSCleanup();  // what the library noted about damaged files
      Job& job = jobs[next++];
      lock.unlock();
      Image made = job.order.into.expired() ? Image() : job.order.make();
      lock.lock();
      ahead += int64_t(made.width) * made.height;
      job.made = std::move(made);
      job.isMade = true;
      changed.notify_all();
    }
  }

  bool isMade(const Job& job, bool waits) {
    std::unique_lock lock(mutex);
    if (waits) changed.wait(lock, [&] { return job.isMade; });
    return job.isMade;
  }

  void take(int64_t pixels, bool waits) {
    while (pixels > 0 && !jobs.empty()) {
      Job& job = jobs.front();
      if (!isMade(job, waits)) return;
      if (auto texture = job.order.into.lock()) {
        const Image& made = job.made;
        if (made) {
          int rows = int(std::clamp<int64_t>(pixels / made.width, 1, made.height - job.rowsTaken));
          texture->write(job.order.x, job.order.y, made, job.rowsTaken, rows);
          pixels -= int64_t(rows) * made.width;
          job.rowsTaken += rows;
          if (job.rowsTaken < made.height) return;
        } else {
          logger::error("图片文件已损坏：{}", TextureCache::keyOf(*texture));
        }
        texture->onFilled(bool(made));
      }
      std::lock_guard lock(mutex);
      ahead -= int64_t(job.made.width) * job.made.height;
      jobs.pop_front();
      --next;
      changed.notify_all();
    }
  }
};
PerRun<State> state;

}  // namespace

void PictureWork::add(Order order) {
  State& own = *state;  // the worker must not ask for it: the run may have ended by then
  if (!own.worker.joinable())
    own.worker = std::thread([&own, fonts = Font::forWorker()]() mutable { own.work(std::move(fonts)); });
  std::lock_guard lock(own.mutex);
  own.jobs.push_back({std::move(order)});
  own.changed.notify_all();
}

void PictureWork::takeUp() {
  if (state.exists()) state->take(pixelsPerFrame, Clock::steppedByHand());
}
void PictureWork::finish() {
  if (state.exists()) state->take(INT64_MAX, true);
}
void PictureWork::stop() {
  if (state.exists()) state->stop();
}

bool PictureWork::isIdle() { return !state.exists() || state->jobs.empty(); }
