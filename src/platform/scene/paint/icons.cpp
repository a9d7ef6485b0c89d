// Seals, the grounds of icons, the frames around them, badges on them.
#include "platform/scene/paint/look.h"

namespace paint {

namespace {

// Draws the thing that a picture's words name, if any. The first word is left out: there "gold" and "wood" are colours.
bool drawNamedThing(Canvas& c, const Options& o, Vec2 centre, float size) {
  for (size_t i = 1; i < o.words.size(); ++i)
    if (drawThing(c, o.words[i], centre, size)) return true;
  return false;
}

// A stamp: uneven edge, worn face, a character or two, or a thing.
void seal(Canvas& c, const Options& o) {
  Tone base = o.tone(ink::red);
  Vec2 m = o.centre();
  float size = std::min(o.w(), o.h());
  float detail = 38 / size;  // so that a seal of any size is worn as coarsely as one of 38 units
  bool isRound = o.has("round");
  auto face = [=](Vec2 p) {
    float d = isRound ? disc(p, m, size / 2 - 1.2f) : box(p, m, {m.x - 1.2f, m.y - 1.2f}, size * 0.12f);
    if (d < -size * 0.16f) return d;  // the uneven edge doesn't reach this far in
    return d + size * 0.035f * (clouds(p.x * 0.3f * detail, p.y * 0.3f * detail, 3) - 0.45f);
  };

  // shadow, worn face, a pale ring in it
  c.paint([=](Vec2 p) { return face({p.x - 0.6f, p.y - 1.4f}); }, faded(ink::shadow, 0.4f), 2.5f);
  c.paint(face, [=](Vec2 p, float d) {
    Tone colour = lit(base, 0.86f + 0.3f * clouds(p.x * 0.2f * detail, p.y * 0.2f * detail, 3));
    float worn = smoothstep(0.62f, 0.74f, clouds(p.x * detail + 30, p.y * detail, 3));
    return mix(colour, paler(base, 0.45f), worn * (d > -size * 0.14f ? 0.8f : 0.3f));
  });
  float ring = size * 0.1f;
  c.paint([=](Vec2 p) { return std::fabs(face(p) + ring) - size * 0.018f; }, faded(ink::cream, 0.85f));

  std::string_view text = o.text();
  const bool hasThing = drawNamedThing(c, o, m, size * (isRound ? 0.66f : 0.72f));
  if (hasThing || text.empty()) return;
  if (o.h() > o.w() * 1.5f) {
    writeColumn(c, text, {ring * 1.2f, ring * 1.6f, o.w() - 2.4f * ring, o.h() - 3.2f * ring}, {});
    return;
  }

  Lettering brush{size * 0.64f};
  float width = brush.width(text);
  float room = o.w() - 2.6f * ring;
  if (width > room) brush.size *= room / width;
  c.write(text, m, brush);
}

// The ground of an icon: colour under a dark rim, lit from above.
void ground(Canvas& c, const Options& o, Tone base) {
  Vec2 m = o.centre();
  float detail = 76 / o.w();  // so that an icon of any size is drawn as coarsely as one of 76 units
  c.paint([=](Vec2 p) { return box(p, m, {m.x, m.y}, 5 / detail); },
          [=](Vec2 p, float d) {
            float distance = length({p.x - m.x, p.y - m.y * 0.75f}) / o.w() * 1.5f;
            Tone colour = mix(paler(base, 0.3f), lit(base, 0.42f), distance);
            colour = lit(colour, 0.9f + 0.22f * clouds(p.x * 0.09f * detail, p.y * 0.09f * detail, 3));
            return mix(lit(base, 0.2f), colour, smoothstep(0, 3.5f / detail, -d));
          });
}

// The colour of an icon's ground. It follows the icon's number, so that neighbours differ.
Tone groundTone(int id) {
  constexpr Tone all[] = {tone(0x8f3a2a), tone(0x2f6d5c), tone(0x35627c), tone(0x69507f),
                          tone(0x9a7230), tone(0x6d5a45), tone(0x4c6a3a), tone(0x7c4a5a)};
  return all[size_t(int64_t(id) * 5 + id / 8) % std::size(all)];
}

// What an icon shows if its style names no thing, only a kind of things: "any", "arms" or "skill". Its number chooses.
constexpr std::string_view kGoods[] = {"chest", "scroll", "flask",   "gem",       "token",  "bag",
                                       "book",  "pill",   "pendant", "sealStone", "jar",    "coins",
                                       "key",   "map",    "gift",    "cup",       "letter", "blossom"};
constexpr std::string_view kArms[] = {"sword", "armour", "helmet",  "shield", "halberd", "bow",
                                      "sabre", "horse",  "pendant", "banner", "drum",    "book"};
constexpr std::string_view kSkills[] = {"fire",  "swords", "lightning", "shield", "drop", "eye",  "heart",
                                        "spear", "fan",    "wheel",     "book",   "drum", "snow", "skull"};

std::string_view thingFor(const Options& o) {
  size_t id = size_t(std::max(0, o.number()));
  if (o.has("any")) return kGoods[id % std::size(kGoods)];
  if (o.has("arms")) return kArms[id % std::size(kArms)];
  if (o.has("skill")) return kSkills[id % std::size(kSkills)];
  return {};
}

// An "open" icon is painted without a ground: screens lay it on another picture, the ground of its quality.
void icon(Canvas& c, const Options& o) {
  if (!o.has("open")) ground(c, o, o.tone(groundTone(o.number())));
  std::string_view text = o.text();
  Lettering brush{o.h() * 0.72f, tone(0xfff6dc), tone(0xf3d79a), tone(0x1c100a, 0.85f), o.h() * 0.022f};
  const bool hasChosenThing = drawThing(c, thingFor(o), o.centre(), o.h() * 0.84f);
  if (hasChosenThing) return;
  const bool hasNamedThing = drawNamedThing(c, o, o.centre(), o.h() * 0.84f);
  if (hasNamedThing) {  // its text is a small one in the corner
    brush.size = o.h() * 0.32f;
    c.write(text, {o.w() * 0.74f, o.h() * 0.27f}, brush);
    return;
  }

  float width = brush.width(text);
  float room = o.w() * 0.86f;
  if (width > room) brush.size *= room / width;
  c.write(text, o.centre(), brush);
}

// The ground of an icon, in the colour of the quality. For white it is brown.
void quality(Canvas& c, const Options& o) {
  int number = o.number(1);
  ground(c, o, number == 1 ? tone(0x6a5d50) : mix(qualityTone(number), tone(0x3a2c22), 0.12f));
}

// The ring around an icon; its colour, the quality, glows inwards.
void frame(Canvas& c, const Options& o) {
  Tone base = o.tone(qualityTone(o.number(1)));
  Vec2 m = o.centre();
  auto inset = [=](float by, float corner) {  // a rectangle `by` units within the picture's edge
    return [=](Vec2 p) { return box(p, m, {m.x - by, m.y - by}, corner); };
  };
  auto ring = [=](float from, float to, float corner) {  // what lies between two insets
    return [=](Vec2 p) {
      float outer = inset(from, corner)(p);
      float inner = inset(to, corner - (to - from) * 0.6f)(p);
      return std::max(outer, -inner);
    };
  };

  // the glow, the ring, a thin golden line at both its edges
  c.paint(inset(6, 5), [=](Vec2, float d) { return faded(paler(base, 0.25f), 0.5f * (1 - smoothstep(0, 5, -d))); });
  c.paint(ring(0, 7, 9), tone(0x160d08));
  c.paint(ring(1.2f, 5.8f, 8), [=](Vec2 p) {
    float shine = 0.5f + 0.5f * std::sin((p.x - p.y) * 0.05f + 1);
    return mix(paler(base, 0.5f * shine), lit(base, 0.62f), p.y / o.h());
  });
  c.paint(rim(inset(1.7f, 8), 1), gradient(ink::lightGold, tone(0xa57a30), 0, o.h()));
  c.paint(rim(inset(5.6f, 5), 0.9f), gradient(tone(0xb98a3c), ink::lightGold, 0, o.h()));

  if (o.has("plain")) return;
  for (float x : {5.f, o.w() - 5}) {  // studs in the corners
    for (float y : {5.f, o.h() - 5}) {
      c.paint([=](Vec2 p) { return std::fabs(p.x - x) + std::fabs(p.y - y) - 4.4f; }, tone(0x160d08));
      c.paint([=](Vec2 p) { return std::fabs(p.x - x) + std::fabs(p.y - y) - 3; },
              gradient(ink::lightGold, ink::gold, y - 2, y + 2));
    }
  }
}

// A framed ground of its own, for slots and pictures without a frame.
void plate(Canvas& c, const Options& o) {
  Vec2 m = o.centre();
  Tone base = o.tone(tone(0x2b1d15));
  auto inset = [=](float by, float corner) {  // a rectangle `by` units within the picture's edge
    return [=](Vec2 p) { return box(p, m, {m.x - by, m.y - by}, corner); };
  };

  // shadow, dark edge, gold, a dark line, the face
  c.paint([=](Vec2 p) { return box(p, {m.x, m.y + 2}, {m.x - 1, m.y - 1}, 8); }, faded(ink::shadow, 0.5f), 5);
  c.paint(inset(0, 8), ink::black);
  c.paint(inset(1.4f, 7), gradient(ink::lightGold, ink::deepGold, 0, o.h()));
  c.paint(inset(4, 5), lit(base, 0.35f));
  c.paint(inset(5, 4), [=](Vec2 p) {
    float distance = length({p.x - m.x, p.y - m.y * 0.85f}) / o.w() * 1.6f;
    return lit(mix(paler(base, 0.2f), lit(base, 0.6f), distance), 0.93f + 0.14f * clouds(p.x * 0.09f, p.y * 0.09f));
  });

  const bool hasThing = drawNamedThing(c, o, m, o.h() * 0.76f);
  if (hasThing || o.text().empty()) return;
  Lettering brush{o.h() * 0.62f, tone(0xfff6dc), tone(0xf3d79a), tone(0x1c100a, 0.85f), o.h() * 0.02f};
  float width = brush.width(o.text());
  float room = o.w() * 0.74f;
  if (width > room) brush.size *= room / width;
  c.write(o.text(), m, brush);
}

// A rubber-stamp verdict: "已领取". It is filled, so that it can be read on paper as on dark wood.
void stamp(Canvas& c, const Options& o) {
  Tone base = o.tone(ink::red);
  Vec2 m = o.centre();
  float margin = std::max(4.f, o.h() * 0.09f);
  c.paint([=](Vec2 p) { return box(p, m, {m.x - 1, m.y - 1}, 5) + 2 * (clouds(p.x * 0.3f, p.y * 0.3f, 3) - 0.45f); },
          lit(base, 0.86f));
  c.paint([=](Vec2 p) { return std::fabs(box(p, m, {m.x - margin, m.y - margin}, 3)) - margin * 0.13f; },
          faded(ink::cream, 0.7f));
  Lettering brush{o.h() * 0.7f};
  float width = brush.width(o.text());
  float room = o.w() - margin * 2.75f;
  if (width > room) brush.size *= room / width;
  c.write(o.text(), m, brush);
}

// Dark ground under a count, a little of the quality's colour in it.
void badge(Canvas& c, const Options& o) {
  Tone base = o.tone(qualityTone(o.number(7)));
  Vec2 m = o.centre();
  c.paint([=](Vec2 p) { return box(p, m, m, 5); }, faded(mix(tone(0x120a07), lit(base, 0.5f), 0.45f), 0.88f));
  c.paint([=](Vec2 p) { return std::fabs(box(p, m, {m.x - 0.8f, m.y - 0.8f}, 4.4f)) - 0.4f; },
          faded(paler(base, 0.3f), 0.55f));
}

// The places of a formation, each row a word of the style: "formation ooo -o- -o-" has five that are manned.
void formation(Canvas& c, const Options& o) {
  ground(c, o, tone(0x3c5a6e));
  for (size_t i = 0; i < 9; ++i) {
    Vec2 m{o.w() * (0.24f + 0.26f * float(i % 3)), o.h() * (0.24f + 0.26f * float(i / 3))};
    std::string_view row = o.word(i / 3);
    bool isManned = i % 3 < row.size() && row[i % 3] == 'o';
    c.paint([=](Vec2 p) { return disc(p, m, o.w() * 0.095f); }, tone(0x140c08, 0.8f));
    c.paint([=](Vec2 p) { return disc(p, m, o.w() * 0.075f); }, isManned ? ink::lightGold : tone(0x2a3c48));
  }
}

// Name, painter, words, margin for the shadow, and how much of the edges isn't stretched. Of a formation's rows only
// "ooo" is named: the style sheet checks no word with a "-" in it.
constexpr Look kLooks[] = {{"seal", seal, "COLOUR THING round", 2},
                           {"icon", icon, "COLOUR THING any arms skill open"},
                           {"quality", quality},
                           {"frame", frame, "COLOUR plain"},
                           {"plate", plate, "COLOUR THING", 4, 14},
                           {"stamp", stamp, "COLOUR"},
                           {"badge", badge, "COLOUR", 0, 6},
                           {"formation", formation, "ooo"}};

}  // namespace

std::span<const Look> iconLooks() { return kLooks; }

}  // namespace paint
