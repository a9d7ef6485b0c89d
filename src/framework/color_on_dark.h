// Colours that can be read on dark plates and over the map; ColorUtils::onPaper is their counterpart.
#pragma once
#include "framework/color_utils.h"

namespace ColorUtils {

// Deep red and blue are brightened first, then mixed with white, as are neon colours.
constexpr Color onDark(Color c) {
  constexpr int readable = 140, softest = 70;
  if (int light = lightness(c), strongest = std::max({c.r, c.g, c.b}); light > 0 && light < readable) {
    auto brighter = [&](int part) { return uint8_t(std::min(part * 255 / strongest, part * readable / light)); };
    c = {brighter(c.r), brighter(c.g), brighter(c.b)};
  }
  int light = lightness(c), weakest = std::min({c.r, c.g, c.b});
  int white = std::max({0, (readable - light) * 256 / (255 - std::min(light, 254)),
                        (softest - weakest) * 256 / (255 - std::min(weakest, 254))});
  auto mixed = [&](int part) { return uint8_t(part + (255 - part) * white / 256); };
  return {mixed(c.r), mixed(c.g), mixed(c.b)};
}

}  // namespace ColorUtils
