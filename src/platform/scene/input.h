// What the player does with mouse, fingers and keys goes from the window to Touch and Keyboard.
#pragma once

union SDL_Event;

void handleInput(const SDL_Event& event);  // ignores what isn't input
