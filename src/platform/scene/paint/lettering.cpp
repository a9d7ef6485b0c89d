// Painted words, digits and titles.
#include "platform/core/characters.h"
#include "platform/scene/paint/look.h"

namespace paint {

void writeColumn(Canvas& c, std::string_view text, const Rect& area, Lettering brush) {
  std::vector<std::string_view> characters = charactersOf(text);
  float step = area.height / float(characters.size());
  brush.size = std::min(step * 0.98f, area.width);
  for (size_t i = 0; i < characters.size(); ++i)
    c.write(characters[i], {area.x + area.width / 2, area.y + step * (float(i) + 0.5f)}, brush);
}

namespace {

struct Colouring {
  std::string_view name;
  Tone top, bottom, rim;
  float rimPart = 0.07f;  // of the size
};
constexpr Colouring kColourings[] = {{"gold", tone(0xfff3b0), tone(0xf0a93a), tone(0x5e1608)},
                                     {"white", tone(0xffffff), tone(0xe6dcc8), tone(0x1d120c)},
                                     {"red", tone(0xff9a6a), tone(0xe23a22), tone(0x3c0a05)},
                                     {"green", tone(0xdcffc8), tone(0x58c95a), tone(0x0c3a1e)},
                                     {"blue", tone(0xe0f6ff), tone(0x58a8dc), tone(0x0e2c48)},
                                     {"violet", tone(0xf6e2ff), tone(0xb070dc), tone(0x35104e)},
                                     {"grey", tone(0xe0dcd4), tone(0xa29c92), tone(0x221e1a)},
                                     {"ink", tone(0x3a261a), tone(0x1c110b), {}, 0},
                                     {"cinnabar", tone(0xb8392a), tone(0x8a2016), {}, 0}};

Lettering lettering(const Options& o, float size) {
  const Colouring* chosen = &kColourings[0];
  for (auto& colouring : kColourings)
    if (o.has(colouring.name)) chosen = &colouring;
  constexpr float thinnestRim = 1, thickestRim = 3.4f;
  const bool hasRim = chosen->rimPart > 0;  // texts on paper have none
  const float rim = hasRim ? std::clamp(size * chosen->rimPart, thinnestRim, thickestRim) : 0;
  return {size, chosen->top, chosen->bottom, chosen->rim, rim};
}

// Painted words: titles, names of places, captions.
void word(Canvas& c, const Options& o) {
  std::string_view text = o.text();
  Lettering brush = lettering(o, o.h() * wordSize);
  float width = brush.width(text);
  float room = o.w() - 2 * brush.rim - 1;
  if (width > room) brush.size *= room / width;
  c.write(text, o.centre(), brush);
}

// Ten digits side by side in equal cells.
void digits(Canvas& c, const Options& o) {
  float cell = o.w() / 10;
  Lettering brush = lettering(o, o.h() * 1.16f);  // digits leave the lower part of their line free
  float width = brush.width("8") * 0.92f;         // a digit's ink doesn't fill its width
  float room = cell - 2 * brush.rim;
  if (width > room) brush.size *= room / width;
  for (int i = 0; i < 10; ++i) c.write(std::to_string(i), {cell * (float(i) + 0.5f), o.h() / 2}, brush);
}

// The nth character of a text: "character 3 天下大吉".
void character(Canvas& c, const Options& o) {
  std::vector<std::string_view> characters = charactersOf(o.text());
  size_t place = size_t(std::max(1, o.number(1)));
  if (place > characters.size()) return;
  constexpr float rim = 2.4f;
  const Lettering brush{o.h() * 0.84f, tone(0xfffaea), tone(0xf3dca6), tone(0x1a0c05), rim};
  c.write(characters[place - 1], o.centre(), brush);
}

// The name of the game in brush strokes, with its seal.
void logo(Canvas& c, const Options& o) {
  Lettering brush{o.h() * 0.82f, tone(0xfff6c8), tone(0xe8962c), tone(0x4a120a), 4};
  float room = o.w() * 0.9f;
  float width = brush.width(o.text());
  if (width > room) brush.size *= room / width;
  c.write(o.text(), {o.w() * 0.48f, o.h() * 0.5f}, brush);

  float end = o.w() * 0.5f + std::min(width, room) / 2;  // of the name
  float sealSide = o.h() * 0.24f;
  constexpr float overlap = 6;  // the seal covers the end of the name by this much
  Canvas place = c.placed({end - overlap, o.h() * 0.62f});
  lookNamed("seal")->paint(place, {{sealSide, sealSide}, {"red", "印"}});
}

// The names in kColourings.
constexpr std::string_view kColouringNames = "gold white red green blue violet grey ink cinnabar";
constexpr Look kLooks[] = {
    {"word", word, kColouringNames}, {"digits", digits, kColouringNames}, {"character", character}, {"logo", logo}};

}  // namespace

std::span<const Look> letteringLooks() { return kLooks; }

}  // namespace paint
