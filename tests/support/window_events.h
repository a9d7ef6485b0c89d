// What the system tells the client's window.
#pragma once
#include <SDL2/SDL.h>
#include <dlfcn.h>

#include <set>
#include <string>
#include <string_view>

inline void sendEvent(uint32_t type) {
  SDL_Event event{};
  event.type = type;
  SDL_PushEvent(&event);
}

// On newer systems SDL 2 is a layer over SDL 3, and crashes if it is given a text to pass on. Then SDL 3 itself takes it.
inline bool sendTextToSdl3(std::string_view text) {
  static void* sdl3 = dlopen("libSDL3.so.0", RTLD_LAZY | RTLD_NOLOAD);
  if (!sdl3) return false;

  static std::set<std::string> texts;  // an event only points to its text
  struct {
    uint64_t type = SDL_TEXTINPUT, timestamp = 0, window = 0;
    const char* text;
    uint64_t rest[12]{};
  } event{.text = texts.emplace(text).first->c_str()};
  reinterpret_cast<bool (*)(void*)>(dlsym(sdl3, "SDL_PushEvent"))(&event);
  return true;
}

inline void sendText(std::string_view text) {  // as a keyboard types it; at most 31 bytes
  if (sendTextToSdl3(text)) return;
  SDL_Event event{};
  event.type = SDL_TEXTINPUT;
  text.copy(event.text.text, sizeof event.text.text - 1);
  SDL_PushEvent(&event);
}

// The phone takes the graphics away while the app sleeps.
inline void loseGraphics() {
  sendEvent(SDL_APP_WILLENTERBACKGROUND);
  SDL_Window* window = SDL_GL_GetCurrentWindow();
  SDL_GL_DeleteContext(SDL_GL_GetCurrentContext());
  SDL_GL_MakeCurrent(window, SDL_GL_CreateContext(window));
  sendEvent(SDL_RENDER_DEVICE_RESET);
  sendEvent(SDL_APP_DIDENTERFOREGROUND);
}
