// What every test program runs in: a window that nobody sees, silence, and a folder of its own for what it writes,
// since others run beside it.
#include <EGL/egl.h>
#include <EGL/eglext.h>
#include <dlfcn.h>

#include <cstdlib>
#include <filesystem>
#include <string>

namespace {

char folder[] = "/tmp/client_tests_XXXXXX";

// Chooses Mesa's software to draw, also on a PC with a graphics card: each card draws a little differently, and has
// leaks of its own. The software is the last device that EGL lists.
void drawWithoutCard() {
  void* library = dlopen("libEGL.so.1", RTLD_LAZY);
  if (!library) return;
  auto find = reinterpret_cast<decltype(&eglGetProcAddress)>(dlsym(library, "eglGetProcAddress"));
  auto queryDevices = reinterpret_cast<PFNEGLQUERYDEVICESEXTPROC>(find("eglQueryDevicesEXT"));
  EGLDeviceEXT devices[8];  // SDL considers no more
  EGLint number = 0;
  if (queryDevices) queryDevices(std::size(devices), devices, &number);
  if (number) setenv("SDL_HINT_EGL_DEVICE", std::to_string(number - 1).c_str(), 0);
}

[[maybe_unused]] const bool isSet = [] {
  setenv("SDL_VIDEODRIVER", "offscreen", 1);
  setenv("SDL_AUDIODRIVER", "dummy", 1);
  setenv("XDG_RUNTIME_DIR", "/tmp", 0);
  // Where there is no message bus, the search for one leaks memory.
  setenv("DBUS_SESSION_BUS_ADDRESS", "disabled:", 1);

  // Pictures are drawn on the test's own thread: there is a test on every core, and the leak check at the end may fail
  // on threads of the graphics driver.
  setenv("LP_NUM_THREADS", "0", 0);
  setenv("MESA_SHADER_CACHE_DISABLE", "true", 0);
  drawWithoutCard();

  mkdtemp(folder);
  for (const char* name : {"TMPDIR", "TEST_TMPDIR", "CLIENT_DATA"}) setenv(name, folder, 1);
  std::atexit([] { std::filesystem::remove_all(folder); });
  return true;
}();

}  // namespace

// Does nothing, so that every library stays. Else graphics drivers would be unloaded with the last window, and what they
// still hold would look like a leak without a name.
extern "C" int dlclose(void*) { return 0; }

// Memory that was freed stays out of use for a while, so that code that still reads it is found. This much holds what
// some thousand frames free; more would make long plays a quarter slower.
extern "C" __attribute__((weak)) const char* __asan_default_options() { return "quarantine_size_mb=32"; }

// Tests use sensible numbers, so a sum that overflows is a mistake in the code, and ends the test.
extern "C" __attribute__((weak)) const char* __ubsan_default_options() { return "halt_on_error=1"; }
