// The threads beside the client's own: they paint and decode pictures and compose music. What they have made is taken up
// between frames, in the order of asking, and so much at a time that no frame is late.
//
// Where the clock is stepped by hand, every frame waits for its pictures: tests and scripted play see the same each time.
#pragma once
#include <cstdint>
#include <functional>

class Worker {
 public:
  // Runs on the worker and returns how many bytes it has made. It may use what it holds, files, the painter and nothing
  // else.
  using Work = std::function<int64_t()>;
  // Runs on the main thread, again in later frames until it returns true. It subtracts what it takes up from `bytes`,
  // which is what this frame still has time for.
  using TakeUp = std::function<bool(int64_t& bytes)>;
  static void add(Work work, TakeUp takeUp);

  static void takeUp();  // between frames
  static void finish();  // waits for all
  static void stop();    // forgets what is left
  static bool isIdle();  // no work is left
};
