// Pictures of what a test has drawn.
#pragma once
#include <SDL2/SDL_image.h>

#include <string>

#include "platform/scene/texture.h"

inline bool savePicture(const Image& image, const std::string& path) {
  SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormatFrom(image.pixels.get(), image.width, image.height, 32,
                                                            image.width * 4, SDL_PIXELFORMAT_RGBA32);
  bool saved = IMG_SavePNG(surface, path.c_str()) == 0;
  SDL_FreeSurface(surface);
  return saved;
}
