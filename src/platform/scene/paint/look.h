// The looks that the style sheet can give a picture, by name: "button", "seal", "portrait". Each paints into a canvas
// whose (0, 0) is the picture's upper left corner; shadows may fall into the margin around it.
#pragma once
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "platform/scene/paint/canvas.h"

namespace paint {

// What a line of the style sheet tells a look: "130x56 button green pressed", "60x60 seal red 粮".
struct Options {
  Size size;
  std::vector<std::string> words;  // those behind the look's name

  bool has(std::string_view word) const;
  Tone tone(Tone otherwise) const;      // the first colour among the words
  std::string_view text() const;        // the first word that isn't plain ASCII, or has a ' before it: "'?"
  int number(int otherwise = 0) const;  // the first number
  // The word at this place, counted from 0; empty if there are fewer.
  std::string_view word(size_t index) const {
    return index < words.size() ? std::string_view(words[index]) : std::string_view();
  }
  float w() const { return size.width; }
  float h() const { return size.height; }
  Vec2 centre() const { return {size.width / 2, size.height / 2}; }
};

struct Look {
  std::string_view name;
  void (*paint)(Canvas&, const Options&);
  // The words that it understands. COLOUR, THING, MOOD and LOOK stand for all words of their kind.
  std::string_view words = {};
  float margin = 0;  // units around the picture that its shadows need
  float caps = 0;    // units along the edges that keep their shape when the picture is stretched
};

std::span<const Look> frameLooks();      // panels, buttons, rows, bars
std::span<const Look> iconLooks();       // seals, grounds and frames of icons
std::span<const Look> signLooks();       // stars, locks, arrows
std::span<const Look> letteringLooks();  // words, digits
std::span<const Look> lightLooks();      // glows
std::span<const Look> effectLooks();     // what effects are made of
std::span<const Look> clipLooks();       // what moves in place
std::span<const Look> thingLooks();      // goods and emblems
std::span<const Look> goodsLooks();      // wares in what holds them
std::span<const Look> festiveLooks();    // wheels, gifts
std::span<const Look> peopleLooks();
std::span<const Look> soldierLooks();
std::span<const Look> beastLooks();
std::span<const Look> buildingLooks();
std::span<const Look> landscapeLooks();
std::span<const Look> stageLooks();
std::span<const Look> mapLooks();

// The size of a painted word's letters, as a part of the picture's height. A picture without a width of its own gets
// the width that its text takes in this size.
inline constexpr float wordSize = 0.8f;

const Look* lookNamed(std::string_view name);  // null if there is none
// Writes the characters one below the other.
void writeColumn(Canvas& canvas, std::string_view text, const Rect& area, Lettering brush);
// One of the goods and emblems ("gold", "sword"); false when there is none of that name.
bool drawThing(Canvas& canvas, std::string_view name, Vec2 centre, float size);
bool isThing(std::string_view name);
bool isColour(std::string_view name);
bool isMood(std::string_view name);  // of a landscape
void drawYinYang(Canvas& canvas, Vec2 centre, float radius);
// The colour of a quality from 1 to 7: white, green, blue, violet, orange, red, grey.
Tone qualityTone(int quality);

}  // namespace paint
