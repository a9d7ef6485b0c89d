// Texts of several colours and sizes, as code and design tables write them: lines of segments. A table's cell holds
// [[["攻击力", 20, "#eed6aa"], ["+15%", 20, "#25ef3c"]], [["对城墙无效"]]].
#pragma once
#include <string>
#include <vector>

#include "platform/core/color.h"
#include "platform/core/fields.h"

struct RichText {
  std::string text;
  int size = 0;       // 0: as the texts around it
  std::string color;  // "#rrggbb"; anything else: as the texts around it
  FIELDS(text, size, color)
  bool isUnderLine = false;
  // A picture instead of a text. With `dt` it is the beginning of several names, img1.png and so on, and each of these
  // pictures is shown for that many seconds.
  std::string img = {};
  float scale = 1, dt = 0;
  // For the chat: what was written for this piece, or belongs to it (game/chat_text.h).
  std::string meaning = {};

  RichText() = default;
  RichText(std::string t, int s = 0) : text(std::move(t)), size(s) {}
  RichText(std::string t, int s, Color c) : text(std::move(t)), size(s), color(colorText(c)) {}
  RichText(std::string t, Color c) : RichText(std::move(t), 0, c) {}
  static RichText picture(std::string name, float scale = 1) {
    RichText piece;
    piece.img = std::move(name);
    piece.scale = scale;
    return piece;
  }
  bool operator==(const RichText&) const = default;
};
using RichLine = std::vector<RichText>;
using RichLabelLines = std::vector<RichLine>;
