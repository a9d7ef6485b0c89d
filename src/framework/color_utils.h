// The client's palette: text colours, item and hero quality, server states, names on the world map.
#pragma once
#include "framework/nth.h"
#include "platform/core/color.h"

namespace ColorUtils {

namespace commonColor {
inline constexpr Color Red = color(0xBF4949);
inline constexpr Color BiaoTi = color(0xFCDA7E);    // titles
inline constexpr Color FuBiaoTi = color(0xF3BA85);  // subtitles
inline constexpr Color MiaoShu = color(0x9C724C);   // descriptions
inline constexpr Color Orange = color(0xFFC23A);
inline constexpr Color Violet = color(0xCA75ED);
inline constexpr Color Blue = color(0x35A5D9);
inline constexpr Color Green = color(0x2BA532);
inline constexpr Color White = color(0xFFFFFF);
inline constexpr Color Crimson = color(0xBB6E6A);
inline constexpr Color BabyBlue = color(0x9DC8D8);
}  // namespace commonColor

// Bright shades of the qualities, for rich text.
inline constexpr Color wordWhiteColor = color(0xFFFFFF);
inline constexpr Color wordGreenColor = color(0x40E215);
inline constexpr Color wordBlueColor = color(0x13B1EC);
inline constexpr Color wordPurpleColor = color(0xFF27FC);
inline constexpr Color wordOrangeColor = color(0xFDEB03);
inline constexpr Color wordRedColor = color(0xFD0101);
inline constexpr Color wordGreyColor = color(0x818181);

// For the texts of screens. Several names may stand for one colour.
inline constexpr Color wordGrayColor = color(0x7D7D7D);  // what has no effect now
inline constexpr Color wordAddColor = color(0xFF4E00);
inline constexpr Color wordTitleColor = color(0xFCDA7E);
inline constexpr Color wordYellowColor = color(0xFFBD30);
inline constexpr Color wordYellow = color(0xFCDA7E);
inline constexpr Color wordGoodColor = color(0x2BA532);
inline constexpr Color wordBadColor = color(0xBF4949);
inline constexpr Color wordNameColor = color(0xFFFFFF);
inline constexpr Color wordYellowColor01 = color(0xFCDA7E);
inline constexpr Color wordYellowColor02 = color(0xF3BA85);
inline constexpr Color wordYellowColor03 = color(0x9C724C);
inline constexpr Color wordOrangeColor231 = color(0xFFC231);

// On dark and on light grounds.
inline constexpr Color wordColorDark01 = color(0xEED6AA);   // text
inline constexpr Color wordColorDark02 = color(0xFFFFFF);   // emphasis
inline constexpr Color wordColorDark03 = color(0x25EF3C);   // good
inline constexpr Color wordColorDark04 = color(0xFF3E3E);   // bad
inline constexpr Color wordColorLight02 = color(0xEED6AA);  // emphasis
inline constexpr Color wordColorLight03 = color(0x2BA532);  // good
inline constexpr Color wordColorLight04 = color(0xBF4949);  // bad

inline constexpr Color MAP_NAME_COLOR_SELF = color(0xEBCE84);
inline constexpr Color MAP_NAME_COLOR_OTHER = color(0x83C5FF);
inline constexpr Color MAP_NAME_COLOR_LEGION = color(0x42D84A);
inline constexpr Color MAP_NAME_COLOR_ENEMY = color(0xFF3E3E);

// Text sizes of tips and rich text.
inline constexpr int tipSize18 = 18, tipSize20 = 20, tipSize24 = 24;

// 1 white, 2 green, 3 blue, 4 violet, 5 orange, 6 red, 7 grey; below 1 white, above 7 grey.
constexpr Color getColorByQuality(int quality = 1) {
  constexpr Color colors[] = {commonColor::White,  commonColor::Green, commonColor::Blue, commonColor::Violet,
                              commonColor::Orange, commonColor::Red,   wordGreyColor};
  return nth(colors, quality);
}

constexpr Color getRichColorByQuality(int quality = 1) {
  constexpr Color colors[] = {wordWhiteColor,  wordGreenColor, wordBlueColor, wordPurpleColor,
                              wordOrangeColor, wordRedColor,   wordGreyColor};
  return nth(colors, quality);
}

// A number that is enough, or one that isn't.
constexpr Color enoughColor(bool isEnough) { return isEnough ? wordColorLight03 : wordColorLight04; }

// A game server's state in the server list.
constexpr Color getColorByState(int state) {
  switch (state) {
    case 1:  // quiet
      return color(0x25EF3C);
    case 2:  // busy
      return color(0xFFBD30);
    case 4:  // not open yet
      return color(0xFFEC17);
  }
  return color(0xF30E0E);  // closed, or a state that the client doesn't know
}

}  // namespace ColorUtils
