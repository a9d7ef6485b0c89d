// What the qualities of soldiers are called and look like: white, green to green+1, blue, violet and orange to +2.
#pragma once
#include <array>
#include <string>

#include "platform/core/color.h"

class SoldierUtils {
 public:
  struct Quality {
    int color = 0;  // 0 white ... 4 orange
    int plus = 0;
    Color shade{};
    std::string name{};  // 蓝+1
  };
  // Qualities go from 1 to 12. Any other number counts as white.
  static Quality qualityChange(int quality) {
    constexpr std::array firsts{1, 2, 4, 7, 10};  // the lowest quality of each colour
    constexpr std::array shades{color(0xE1E1E1), color(0x11EE66), color(0x119CEE), color(0xEE1184), color(0xEEE111)};
    constexpr std::array names{"白", "绿", "蓝", "紫", "橙"};
    if (quality < 1 || quality > 12) quality = 1;

    size_t color = firsts.size() - 1;
    while (firsts[color] > quality) --color;
    int plus = quality - firsts[color];
    return {int(color), plus, shades[color], names[color] + plusText(plus)};
  }
  static std::string getQualityNameByType(int quality) {  // 蓝色+1
    if (quality < 1 || quality > 12) return {};
    Quality shown = qualityChange(quality);
    return shown.name.substr(0, std::string("白").size()) + "色" + plusText(shown.plus);
  }

 private:
  static std::string plusText(int plus) { return plus > 0 ? "+" + std::to_string(plus) : ""; }
};
