// Panels, titles, buttons, rows, bars: dark lacquer with gold lines, so that the light texts of the game read well.
#include "platform/scene/paint/look.h"

namespace paint {

namespace {

constexpr Tone kDarkLacquer = tone(0x1a100c);
constexpr Tone kShadedGold = tone(0x8c641f);  // the lower end of golden edges

// What the whole picture casts on its ground.
void dropShadow(Canvas& c, const Options& o, float corner, float soft, float down, float opacity) {
  Vec2 m = o.centre();
  Vec2 half{o.w() / 2 - 2, o.h() / 2 - 2};
  c.paint([=](Vec2 p) { return box(p, {m.x, m.y + down}, half, corner); }, faded(ink::shadow, opacity), soft);
}

// A rectangle `by` units within the picture's edge, as a field: it says how far a place lies outside, below 0 inside.
// Colours that have a second parameter get the same distance.
auto inset(const Options& o, float by, float corner) {
  return [m = o.centre(), by, corner](Vec2 p) { return box(p, m, {m.x - by, m.y - by}, corner); };
}

// Lacquer with a woven pattern that is felt more than seen.
auto silk(Tone top, Tone bottom, float height) {
  return [=](Vec2 p) {
    float u = p.x * 0.157f;
    float v = p.y * 0.157f;
    float weave = std::fabs(std::sin(u + v)) + std::fabs(std::sin(u - v));
    Tone c = mix(top, bottom, p.y / height);
    return lit(c, 0.95f + 0.05f * weave + 0.05f * noise(p.x * 0.7f, p.y * 0.7f));
  };
}

// An angular spiral from `corner` towards the middle. The directions are 1, or -1 for the left and up.
void fret(Canvas& c, Vec2 corner, float directionX, float directionY, float unit, Tone colour, float width) {
  constexpr Vec2 turns[] = {{0, 5}, {0, 0}, {5, 0}, {5, 4}, {2, 4}, {2, 2}, {3.4f, 2}};
  for (size_t i = 1; i < std::size(turns); ++i) {
    Vec2 a{corner.x + turns[i - 1].x * unit * directionX, corner.y + turns[i - 1].y * unit * directionY};
    Vec2 b{corner.x + turns[i].x * unit * directionX, corner.y + turns[i].y * unit * directionY};
    Vec2 m = (a + b) * 0.5f;
    Vec2 half{std::fabs(a.x - b.x) / 2 + width / 2, std::fabs(a.y - b.y) / 2 + width / 2};
    c.paint(Path::rectangle({m.x - half.x, m.y - half.y, half.x * 2, half.y * 2}), colour);
  }
}

// One in each corner, `margin` units from the edges.
void frets(Canvas& c, const Options& o, float margin, float unit, Tone colour, float width) {
  for (float directionX : {1.f, -1.f}) {
    for (float directionY : {1.f, -1.f}) {
      float x = directionX > 0 ? margin : o.w() - margin;
      float y = directionY > 0 ? margin : o.h() - margin;
      fret(c, {x, y}, directionX, directionY, unit, colour, width);
    }
  }
}

// The frame of popups: lacquered wood, gold lines, silk.
void popup(Canvas& c, const Options& o) {
  bool isPaper = o.has("paper");
  dropShadow(c, o, 12, 16, 4, 0.6f);
  // wood between dark lines, and a golden one in it
  c.paint(inset(o, 0, 11), gradient(tone(0x6a3724), tone(0x2e1711), 0, o.h()));
  c.paint(rim(inset(o, 1, 10), 1.8f), tone(0x120906));
  c.paint(rim(inset(o, 5, 7), 1.6f), gradient(ink::lightGold, ink::gold, 0, o.h()));
  c.paint(inset(o, 12, 3), tone(0x120906));

  // silk or paper, darker at the edges
  auto face = silk(tone(0x3a271d), tone(0x2a1b14), o.h());
  c.paint(inset(o, 13.5f, 2), [=](Vec2 p, float d) {
    Tone shade = isPaper ? tone(0xb79c6a) : kDarkLacquer;
    return mix(shade, isPaper ? ink::paper : face(p), smoothstep(0, isPaper ? 22 : 16, -d));
  });

  // a thin line, and a fret in each corner
  c.paint(rim(inset(o, 16, 1), 0.8f), tone(0xb08a45, 0.55f));
  frets(c, o, 21, 4.4f, tone(0xc89a4a, 0.9f), 1.5f);
}

// A red plate with a tab at each end and corners that are rounded inwards.
void title(Canvas& c, const Options& o) {
  Vec2 m = o.centre();
  float tab = o.h() * 0.3f;
  auto plate = [=](Vec2 p, float by) {  // `by` units within its edge
    float x = std::fabs(p.x - m.x);
    float y = std::fabs(p.y - m.y);
    float side = m.x - 17;  // half of the width without the tabs
    float high = m.y - 2;   // half of the height
    float bodyPart = std::max(x - side + by, y - high + by);
    float tabPart = std::max(x - m.x + 1 + by, y - tab + by);
    float bite = 7 + by - length({x - side, y - high});
    return std::min(std::max(bodyPart, bite), tabPart);
  };
  auto inside = [=](float by) { return [=](Vec2 p) { return plate(p, by); }; };

  // shadow, dark edge, gold, the red plate, a thin golden line
  c.paint([=](Vec2 p) { return box(p, {m.x, m.y + 5}, {m.x - 9, m.y - 7}, 8); }, faded(ink::shadow, 0.6f), 12);
  c.paint(inside(0), tone(0x140b08));
  c.paint(inside(1.6f), gradient(ink::lightGold, kShadedGold, 0, o.h()));
  c.paint(inside(3.6f), [=](Vec2 p) {
    return lit(mix(tone(0x9c2e1f), tone(0x4a120c), p.y / o.h()), 0.94f + 0.12f * clouds(p.x * 0.08f, p.y * 0.08f, 3));
  });
  c.paint(rim(inside(7), 1), tone(0xe7b964, 0.55f));
}

// A paper button is quiet, for what repeats in each row.
void button(Canvas& c, const Options& o) {
  Tone base = o.tone(ink::jade);
  Vec2 m = o.centre();
  bool isPressed = o.has("pressed");
  bool isPaper = o.has("paper");
  if (isPressed) base = lit(base, isPaper ? 0.86f : 0.72f);

  float bite = std::min(8.f, o.h() * 0.16f);
  auto inside = [=](float by) {  // rounded inwards at the corners
    return [=](Vec2 p) {
      float x = std::fabs(p.x - m.x);
      float y = std::fabs(p.y - m.y);
      return std::max(box(p, m, {m.x - by, m.y - by}, 4), bite + by - length({x - m.x - 1, y - m.y - 1}));
    };
  };

  if (isPaper) {
    if (!isPressed) dropShadow(c, o, 6, 4, 2, 0.35f);
    c.paint(inside(0), gradient(tone(0x3f7f68), tone(0x24523f), 0, o.h()));
    c.paint(inside(2), gradient(paler(base, isPressed ? 0 : 0.6f), lit(base, isPressed ? 1 : 0.93f), 0, o.h()));
    c.paint(rim(inside(5), 1), tone(0x2f7d63, 0.3f));
    return;
  }

  // shadow, dark edge, gold, a dark line
  if (!isPressed) dropShadow(c, o, 6, 7, 3, 0.55f);
  c.paint(inside(0), lit(base, 0.28f));
  c.paint(inside(1.6f), gradient(isPressed ? ink::gold : ink::lightGold, tone(0x93691f), 0, o.h()));
  c.paint(inside(3.6f), lit(base, 0.4f));

  // the face, and light on its upper half
  Tone top = paler(base, isPressed ? 0.05f : 0.22f);
  Tone bottom = lit(base, 0.72f);
  if (isPressed) std::swap(top, bottom);
  c.paint(inside(4.6f), [=](Vec2 p) {
    return lit(mix(top, bottom, (p.y - 4) / (o.h() - 8)), 0.97f + 0.06f * clouds(p.x * 0.06f, p.y * 0.15f, 2));
  });
  if (!isPressed) {
    c.paint([=](Vec2 p) { return std::max(inside(6.2f)(p), p.y - m.y + 2); },
            [=](Vec2 p) { return tone(0xffffff, 0.18f - 0.12f * p.y / m.y); });
  }
}

// A golden line around what is chosen.
void outline(Canvas& c, const Options& o) {
  c.paint(rim(inset(o, 4, 6), 0), tone(0xffd878, 0.7f), 9);  // its glow
  c.paint(rim(inset(o, 3, 6), 2.6f), tone(0x3a2008));
  c.paint(rim(inset(o, 3, 6), 1.6f), gradient(ink::lightGold, ink::gold, 0, o.h()));
}

// The hanging behind a hero or a general, in the colour of the quality.
void card(Canvas& c, const Options& o) {
  Tone base = o.tone(qualityTone(o.number(1)));
  Vec2 m = o.centre();
  // dark edge, gold, a dark line, the cloth
  c.paint(inset(o, 0, 9), tone(0x140b08));
  c.paint(inset(o, 1.5f, 8), gradient(ink::lightGold, ink::deepGold, 0, o.h()));
  c.paint(inset(o, 5, 6), lit(base, 0.3f));
  c.paint(inset(o, 6.4f, 5), [=](Vec2 p, float d) {
    float distance = length({p.x - m.x, (p.y - m.y * 0.8f) * 0.8f}) / o.w() * 1.5f;
    Tone colour =
        lit(mix(paler(base, 0.32f), lit(base, 0.45f), distance), 0.9f + 0.2f * clouds(p.x * 0.03f, p.y * 0.03f));
    return mix(lit(base, 0.3f), colour, smoothstep(0, 10, -d));
  });

  // hills at its foot
  float hill = o.h() * 0.8f;
  c.paint(inset(o, 6.4f, 5), [=](Vec2 p) {
    float ridge = hill - o.h() * 0.2f * smoothstep(0.3f, 0.7f, clouds(p.x * 0.022f, 3, 3));
    return faded(lit(base, 0.32f), p.y > ridge ? 0.6f * (1 - smoothstep(ridge, o.h(), p.y) * 0.5f) : 0);
  });

  // a thin line, and a fret in each corner
  c.paint(rim(inset(o, 10, 3), 0.9f), tone(0xf3d48c, 0.55f));
  frets(c, o, 14, 2.6f, tone(0xf3d48c, 0.85f), 1.1f);
}

// A strip for a name, in the colour of the quality.
void ribbon(Canvas& c, const Options& o) {
  Tone base = o.tone(qualityTone(o.number(1)));
  c.wash([=](Vec2 p) {
    float across = std::fabs(p.x / o.w() * 2 - 1);  // 0 in the middle, 1 at both ends
    float edge = std::min(p.y, o.h() - p.y);        // how far the next long edge is
    Tone colour = edge < 1.4f ? ink::lightGold : mix(lit(base, 0.8f), lit(base, 0.4f), p.y / o.h());
    return faded(colour, 0.95f * (1 - smoothstep(0.62f, 1, across)));
  });
}

// Rows of lists. Those that are "selected" stand out.
void row(Canvas& c, const Options& o) {
  bool isSelected = o.has("selected");
  bool isPaper = o.has("paper");
  Tone base = mix(o.tone(tone(0x533c2b)), tone(0x33261e), 0.45f);
  if (o.has("dark")) base = mix(o.tone(tone(0x2e221b)), tone(0x2e221b), 0.7f);
  if (isPaper) base = tone(o.has("brown") ? 0xecd6a6 : 0xfbf0d2);

  dropShadow(c, o, 5, 5, 1.5f, 0.4f);
  Tone edge = isPaper ? tone(0x8a6a3e) : tone(0x1a100b);
  if (isSelected) edge = isPaper ? ink::red : ink::lightGold;
  c.paint(inset(o, 0, 5), edge);

  c.paint(inset(o, isSelected ? 2.f : 1.f, 4), [=](Vec2 p) {
    Tone tint = mix(paler(base, 0.1f), lit(base, isPaper ? 0.94f : 0.78f), p.y / o.h());
    return lit(tint, 0.96f + 0.08f * clouds(p.x * 0.03f, p.y * 0.12f, 3));
  });
  c.paint(rim(inset(o, 4, 2), 0.9f), tone(isSelected ? 0xf0c878 : 0xc79b5c, isSelected ? 0.7f : 0.28f));
  c.paint(Path::rectangle({5, 1.6f, o.w() - 10, 1}), tone(0xffe9c0, 0.2f));
}

// A hollow in the panel: edit boxes, troughs of bars, dark grounds.
void well(Canvas& c, const Options& o) {
  Tone base = o.has("paper") ? tone(0xe9d9b2) : tone(0x150d09);
  float corner = std::min(5.f, o.h() / 2);
  c.paint(inset(o, 0, corner), tone(0x8a6638, o.has("plain") ? 0 : 0.9f));
  c.paint(inset(o, 1.1f, corner - 1), [=](Vec2 p, float d) {
    Tone edge = o.has("paper") ? tone(0xa98d5c) : tone(0x050302);
    return mix(edge, base, smoothstep(-1, 5, -d - 2 + p.y * 0.04f));
  });
}

// What fills a bar's trough.
void bar(Canvas& c, const Options& o) {
  Tone base = paler(o.tone(ink::jade), 0.08f);
  float corner = std::min(3.f, o.h() / 2);
  c.paint(inset(o, 0, corner), lit(base, 0.45f));
  c.paint(inset(o, 0.9f, corner - 0.5f), gradient(paler(base, 0.25f), lit(base, 0.72f), 0, o.h()));
  c.paint(Path::rectangle({2, o.h() * 0.18f, o.w() - 4, o.h() * 0.24f}), tone(0xffffff, 0.3f));
}

void tab(Canvas& c, const Options& o) {
  bool isSelected = o.has("selected");
  Tone base = isSelected ? ink::red : tone(0x4a2f21);
  auto inside = [=](float by) {  // round above, open below, as it goes on for 20 units under the picture
    return [=](Vec2 p) { return box(p, {o.w() / 2, o.h() / 2 + 10}, {o.w() / 2 - by, o.h() / 2 + 10 - by}, 9); };
  };
  c.paint(inside(0), tone(0x140b08));
  c.paint(inside(1.5f), gradient(isSelected ? ink::lightGold : ink::gold, kShadedGold, 0, o.h()));
  c.paint(inside(3), gradient(paler(base, isSelected ? 0.12f : 0.06f), lit(base, isSelected ? 0.7f : 0.6f), 0, o.h()));
  c.paint(rim(inside(6), 0.8f), tone(0xf0c878, isSelected ? 0.5f : 0.22f));
}

void check(Canvas& c, const Options& o) {
  if (!o.has("bare")) {
    c.paint(inset(o, 0, 5), tone(0x8a6638));
    c.paint(inset(o, 1.6f, 4), gradient(tone(0xf7ecd0), tone(0xdcc89d), 0, o.h()));
  }
  if (!o.has("selected")) return;
  float s = o.w() / 40;
  c.stroke(line({{8 * s, 20 * s}, {17 * s, 31 * s}, {24 * s, 18 * s}, {38 * s, 2 * s}}),
           tapered(6.5f * s, 0.5f, 0.3f).trembling(0.2f), ink::red);
}

// A speech bubble; the tail points to the speaker, on the left or "right".
void bubble(Canvas& c, const Options& o) {
  Tone base = o.tone(tone(0xefe0bd));
  bool isRight = o.has("right");
  Rect body{isRight ? 1.f : 11.f, 1, o.w() - 12, o.h() - 2};
  Vec2 m{body.x + body.width / 2, o.h() / 2};
  Vec2 half{body.width / 2, body.height / 2};
  float tailFoot = isRight ? body.right() - 1 : body.x + 1;
  float tailTip = isRight ? o.w() - 1 : 1.f;

  auto shape = [=](Vec2 p, float by) {  // body and tail, `by` units within their edge
    float t = std::fabs(p.x - tailFoot) / std::fabs(tailTip - tailFoot);
    float y = std::fabs(p.y - 19);
    bool isOnTail = (p.x - tailFoot) * (tailTip - tailFoot) > 0;
    float tail = isOnTail ? std::max(y - 9 * (1 - t), t * 10 - 10) + by : 99.f;  // 99: far outside
    return std::min(box(p, m, {half.x - by, half.y - by}, 8), tail);
  };

  c.paint([=](Vec2 p) { return shape({p.x, p.y - 1.5f}, 0); }, faded(ink::shadow, 0.4f), 4);
  c.paint([=](Vec2 p) { return shape(p, 0); }, lit(base, 0.45f));
  c.paint([=](Vec2 p) { return shape(p, 1.3f); }, gradient(paler(base, 0.25f), lit(base, 0.93f), 0, o.h()));
}

// A name plate like a small hand scroll.
void scroll(Canvas& c, const Options& o) {
  Vec2 m = o.centre();
  float rod = std::min(3.2f, o.w() * 0.05f);
  dropShadow(c, o, 3, 5, 2, 0.5f);
  c.paint(Path::rectangle({rod, 2, o.w() - 2 * rod, o.h() - 4}), tone(0x2a1a12));
  c.paint(Path::rectangle({rod, 3.2f, o.w() - 2 * rod, o.h() - 6.4f}), [=](Vec2 p) {
    Tone base = o.has("dark") ? mix(tone(0x4a3527), tone(0x2f2018), p.y / o.h())
                              : mix(tone(0xfaf0d6), tone(0xe2cfa2), p.y / o.h());
    return lit(base, 0.96f + 0.07f * clouds(p.x * 0.12f, p.y * 0.12f, 2));
  });

  for (float x : {rod, o.w() - rod}) {
    c.paint([=](Vec2 p) { return box(p, {x, m.y}, {rod, m.y}, 2); }, tone(0x2a1a12));
    c.paint([=](Vec2 p) { return box(p, {x, m.y}, {rod - 1.1f, m.y - 1.2f}, 1); },
            gradient(tone(0xc5573a), tone(0x7b2415), 0, o.h()));
  }
}

// One colour, "plain black 60" with an opacity of 60 %: dim layers, lines.
void plain(Canvas& c, const Options& o) { c.wash(faded(o.tone(tone(0xffffff)), float(o.number(100)) / 100)); }
void nothing(Canvas&, const Options&) {}

// A band of wood across the screen, gold below and above.
void band(Canvas& c, const Options& o) {
  c.wash([=](Vec2 p) {
    float grain = clouds(p.x * 0.006f, p.y * 0.25f, 4);
    Tone wood = lit(mix(tone(0x4a2b1e), tone(0x24140e), p.y / o.h()), 0.8f + 0.4f * grain);
    float edge = std::min(p.y, o.h() - p.y);
    if (edge < 3.2f && edge > 1.4f) return mix(ink::lightGold, ink::gold, std::fabs(p.x / o.w() - 0.5f) * 2);
    return edge < 5 ? tone(0x120906) : wood;
  });
}

// A strip that fades to both sides, under notices and titles. Unless it is soft, nothing behind its middle can be read.
void strip(Canvas& c, const Options& o) {
  Tone base = o.tone(ink::black);
  const float depth = o.has("soft") ? 0.8f : 0.93f;
  c.wash([=](Vec2 p) {
    float x = std::fabs(p.x / o.w() * 2 - 1);
    Tone colour = std::min(p.y, o.h() - p.y) < 1.3f && !o.has("soft") ? ink::gold : base;
    float y = o.has("soft") ? smoothstep(0, 0.3f, std::min(p.y, o.h() - p.y) / o.h()) : 1;
    return faded(colour, depth * (1 - smoothstep(0.45f, 1, x)) * y);
  });
}

// Dark below and clear above, for lines at the foot of a picture.
void shade(Canvas& c, const Options& o) {
  c.wash([=](Vec2 p) { return faded(o.tone(ink::black), 0.85f * smoothstep(0, 0.8f, p.y / o.h())); });
}

// Colour on the left that fades to the right: what makes a row stand out.
void fade(Canvas& c, const Options& o) {
  c.wash([=](Vec2 p) { return faded(o.tone(tone(0xffffff)), 1 - smoothstep(0.1f, 1, p.x / o.w())); });
}

// Name, painter, words ("paper" and "brown" are colours, too), margin for the shadow, and how much of the edges isn't
// stretched.
constexpr Look kLooks[] = {
    {"popup", popup, "paper", 14, 52},
    {"title", title, "", 10, 60},
    {"button", button, "COLOUR pressed", 6, 22},
    {"row", row, "COLOUR selected dark", 4, 20},
    {"well", well, "paper plain", 0, 7},
    {"bar", bar, "COLOUR", 0, 5},
    {"tab", tab, "selected", 0, 14},
    {"check", check, "selected bare"},
    {"bubble", bubble, "COLOUR right", 4, 32},
    {"scroll", scroll, "dark", 4, 12},
    {"plain", plain, "COLOUR"},
    {"nothing", nothing},
    {"band", band, "", 0, 8},
    {"strip", strip, "COLOUR soft"},
    {"shade", shade, "COLOUR"},
    {"fade", fade, "COLOUR"},
    {"outline", outline, "", 4, 14},
    {"card", card, "COLOUR"},
    {"ribbon", ribbon, "COLOUR"},
};

}  // namespace

std::span<const Look> frameLooks() { return kLooks; }

}  // namespace paint
