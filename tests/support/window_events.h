// What the system tells the client's window.
#pragma once
#include <SDL2/SDL.h>

#include <string_view>

inline void sendEvent(uint32_t type) {
  SDL_Event event{};
  event.type = type;
  SDL_PushEvent(&event);
}

inline void sendText(std::string_view text) {  // as a keyboard types it; at most 31 bytes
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
