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
