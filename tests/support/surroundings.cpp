// What every test program runs in: a window that nobody sees, and silence.
#include <cstdlib>

[[maybe_unused]] static const bool set = [] {
  setenv("SDL_VIDEODRIVER", "offscreen", 0);
  setenv("SDL_AUDIODRIVER", "dummy", 0);
  setenv("XDG_RUNTIME_DIR", "/tmp", 0);
  return true;
}();

// Graphics drivers are unloaded with the last window. What they still hold would then look like a leak that nobody can
// name; so here every library stays.
extern "C" int dlclose(void*) { return 0; }
