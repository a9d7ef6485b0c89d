// A picture of a single colour.
#pragma once
#include <algorithm>

#include "platform/scene/image.h"

inline Image plainImage(int width, int height, uint32_t colour) {
  Image image(width, height);
  std::fill_n(image.pixels.get(), width * height, colour);
  return image;
}
