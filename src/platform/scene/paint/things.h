// What goods and emblems are drawn with, each about (0, 0) in a square from -30 to 30. Thin things are stroked twice:
// wide and dark for their outline, then in their colour.
#pragma once
#include <span>
#include <string_view>

#include "platform/scene/paint/canvas.h"

namespace paint {

namespace stuff {
inline constexpr Tone steel = tone(0xc3ced2);
inline constexpr Tone leather = tone(0x7a4a2c);
inline constexpr Tone timber = tone(0xa5713e);
inline constexpr Tone brass = tone(0xd9a441);
inline constexpr Tone silk = tone(0xb8321f);
inline constexpr Tone jade = tone(0x63b08c);
inline constexpr Tone cord = tone(0x8f1f16);
inline constexpr Tone dark = tone(0x2a1608);
inline constexpr Tone page = tone(0xf6e9c8);
inline constexpr Tone writing = tone(0x4a3526);
}  // namespace stuff

inline constexpr float thingSquare = 62;  // from -30 to 30, and the outline

struct Thing {
  std::string_view name;
  void (*draw)(Canvas&);
};
std::span<const Thing> goods();      // goods.cpp
std::span<const Thing> emblems();    // emblems.cpp: arms, signs of powers, nature
std::span<const Thing> desk();       // desk.cpp: seals, ink, cards
std::span<const Thing> treasures();  // treasures.cpp: named blades, whole horses
std::span<const Thing> festive();    // festive.cpp: letters, what activities are played with

// Lit from above, with a little more contrast than shaded(): for small things.
inline auto shiny(Tone base, float top = -26, float bottom = 26) {
  return gradient(paler(base, 0.35f), lit(base, 0.58f), top, bottom);
}

void shine(Canvas& c, const std::vector<Vec2>& along, float width = 2.4f);  // a white stroke
void coin(Canvas& c, Vec2 centre, float radius, Tone metal = stuff::brass);
void tassel(Canvas& c, Vec2 from, float length, Tone colour = stuff::silk);

}  // namespace paint
