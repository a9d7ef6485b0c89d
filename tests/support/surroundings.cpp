// What every test program runs in: a window that nobody sees, silence, and a folder of its own for what it writes,
// since others run beside it.
#include <cstdlib>
#include <filesystem>

namespace {

char folder[] = "/tmp/client_tests_XXXXXX";

[[maybe_unused]] const bool set = [] {
  setenv("SDL_VIDEODRIVER", "offscreen", 0);
  setenv("SDL_AUDIODRIVER", "dummy", 0);
  setenv("XDG_RUNTIME_DIR", "/tmp", 0);
  // On a screen without a message bus the search for one leaks.
  setenv("DBUS_SESSION_BUS_ADDRESS", "disabled:", 1);
  // Pictures are drawn on the test's own thread: there is a test on every core, and the leak check at the end may fail
  // on threads of the graphics driver.
  setenv("LP_NUM_THREADS", "0", 0);
  setenv("MESA_SHADER_CACHE_DISABLE", "true", 0);
  mkdtemp(folder);
  for (const char* name : {"TMPDIR", "TEST_TMPDIR", "CLIENT_DATA"}) setenv(name, folder, 1);
  std::atexit([] { std::filesystem::remove_all(folder); });
  return true;
}();

}  // namespace

// Graphics drivers are unloaded with the last window. What they still hold would then look like a leak that nobody can
// name; so here every library stays.
extern "C" int dlclose(void*) { return 0; }

// What is freed stays out of use for a while, so that a late look at it is found. Some thousand frames of small things are
// enough; more costs a quarter of the time of long plays.
extern "C" __attribute__((weak)) const char* __asan_default_options() { return "quarantine_size_mb=32"; }

// Tests use sensible numbers, so a sum that overflows is a mistake in the code, and ends the test.
extern "C" __attribute__((weak)) const char* __ubsan_default_options() { return "halt_on_error=1"; }
