// Threads that paint and read pictures and compose music beside the main one. What they have made is taken up between
// frames, and only so much at a time that no frame is late. What takes long, such as music, holds up no picture, except
// on a device with so few cores that there is only one such thread.
//
// Where the clock is stepped by hand, each frame waits for as much as it can take up, so that tests and scripted play
// see the same each time.
#pragma once
#include <cstdint>
#include <functional>

class Worker {
 public:
  // Runs on one of these threads and returns how many bytes it has made. It may use what it holds, files, the painter
  // and nothing else.
  using Work = std::function<int64_t()>;
  // Runs on the main thread. `bytes` is what this frame still has time for; what is taken up is subtracted from it.
  // False: something is left for the next frame.
  using TakeUp = std::function<bool(int64_t& bytes)>;
  static void add(Work work, TakeUp takeUp);

  static void takeUp();  // takes up as much as one frame has time for; to be called between frames
  static void finish();  // waits for all work, and takes it up
  static void stop();    // ends the threads and forgets what is left
  static bool isIdle();  // no work is left
};
