// A colour without opacity. color(0xRRGGBB) in code; texts of the form "#rrggbb" in data.
#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

struct Color {
  uint8_t r = 255, g = 255, b = 255;
  bool operator==(const Color&) const = default;
};

constexpr Color color(uint32_t rgb) { return {uint8_t(rgb >> 16), uint8_t(rgb >> 8), uint8_t(rgb)}; }

// -1 for any other character.
constexpr int hexDigit(char c) {
  if (c >= '0' && c <= '9') return c - '0';
  if (c >= 'a' && c <= 'f') return c - 'a' + 10;
  if (c >= 'A' && c <= 'F') return c - 'A' + 10;
  return -1;
}

// "#rrggbb" or "rrggbb"; nothing for any other text.
constexpr std::optional<Color> colorFromText(std::string_view text) {
  if (text.starts_with('#')) text.remove_prefix(1);
  if (text.size() != 6) return {};

  uint32_t rgb = 0;
  for (char c : text) {
    const int digit = hexDigit(c);
    if (digit < 0) return {};
    rgb = rgb * 16 + uint32_t(digit);
  }
  return color(rgb);
}

inline std::string colorText(Color c) {
  std::string text = "#";
  for (int part : {c.r, c.g, c.b}) {
    text += "0123456789abcdef"[part >> 4];
    text += "0123456789abcdef"[part & 15];
  }
  return text;
}
