// Things that move in place, as numbered pictures: "clip flag 7" is the seventh of 20 that go round without a jump.
#include "platform/scene/paint/look.h"
#include "platform/scene/paint/scenery.h"

namespace paint {

namespace {

constexpr float kPi = 3.14159265f;
constexpr float kFullTurn = 2 * kPi;

// `t` runs from 0 to 1 over the clip.
struct Clip {
  std::string_view name;
  void (*paint)(Canvas& c, const Options& o, float t);
};

Vec2 onCircle(Vec2 centre, float radius, float turn) {  // turn: 0 on the right, 1 after a whole one
  return {centre.x + radius * std::cos(turn * kFullTurn), centre.y + radius * std::sin(turn * kFullTurn)};
}

void flag(Canvas& c, const Options& o, float t) {
  Tone base = o.tone(ink::red);
  float w = o.w();
  float h = o.h();
  float poleX = w * 0.14f;
  c.stroke(Path{{poleX, h}, {poleX, 2}}, even(3), town::timber);

  Path cloth;
  constexpr int steps = 12;
  auto wave = [=](float along) {  // along: 0 at the pole, 1 at the other end
    return std::sin((along * 1.2f - t) * kFullTurn) * h * 0.09f * along;
  };
  for (int i = 0; i <= steps; ++i) {
    float along = float(i) / steps;
    cloth.add({poleX + along * w * 0.8f, h * 0.1f + wave(along)});
  }
  cloth.add({poleX + w * 0.66f, h * 0.32f + wave(0.85f)});  // a swallow's tail
  for (int i = steps; i >= 0; --i) {
    float along = float(i) / steps;
    cloth.add({poleX + along * w * 0.8f, h * 0.56f + wave(along)});
  }

  c.draw(
      cloth, [=](Vec2 p) { return lit(base, 0.95f + 0.28f * std::sin(((p.x - poleX) / w * 1.5f - t) * kFullTurn)); },
      1.3f);
}

void flame(Canvas& c, const Options& o, float t) {
  Vec2 foot{o.w() / 2, o.h() * 0.92f};
  float h = o.h() * 0.85f;
  float w = o.w() * 0.36f;
  auto tongue = [&](float size, float shift, Tone low, Tone high) {
    float lean = std::sin((t + shift) * kFullTurn) * w * 0.3f;
    float height = h * size * (0.86f + 0.14f * std::sin((2 * t + shift) * kFullTurn));
    c.paint(rounded({{foot.x - w * size, foot.y - h * 0.1f},
                     {foot.x - w * size * 0.8f, foot.y - height * 0.45f},
                     {foot.x + lean, foot.y - height},
                     {foot.x + w * size * 0.7f, foot.y - height * 0.5f},
                     {foot.x + w * size, foot.y - h * 0.1f},
                     {foot.x, foot.y}}),
            gradient(high, low, foot.y - height, foot.y));
  };

  // each in the one before
  tongue(1, 0, tone(0xe0481a), tone(0xc8341a, 0.75f));
  tongue(0.72f, 0.3f, tone(0xf8a030), tone(0xf07a20));
  tongue(0.42f, 0.6f, tone(0xfff4c0), tone(0xffd860));
}

// The gear turns by one tooth in a clip, so that it seems to turn on.
void gear(Canvas& c, const Options& o, float t) {
  constexpr int teeth = 10;
  Tone base = o.tone(tone(0xb88a44));
  Vec2 m = o.centre();
  float r = o.w() * 0.46f;
  Path edge;
  for (int i = 0; i < teeth; ++i) {
    // The corners of a tooth: its foot, its head, its foot.
    for (auto [part, reach] : {std::pair{0.f, 0.8f}, {0.2f, 1.f}, {0.5f, 1.f}, {0.7f, 0.8f}})
      edge.add(onCircle(m, r * reach, (float(i) + part + t) / teeth));
  }
  c.draw(edge, gradient(paler(base, 0.3f), lit(base, 0.6f), m.y - r, m.y + r), 1.4f);
  c.draw(Path::oval(m, {r * 0.28f, r * 0.28f}), lit(base, 0.4f), 1.2f);
}

void waterWheel(Canvas& c, const Options& o, float t) {
  constexpr int spokes = 8;
  Vec2 m = o.centre();
  float r = o.w() * 0.44f;
  for (int i = 0; i < spokes; ++i) {
    float turn = (float(i) + t) / spokes;
    c.stroke(Path{m, onCircle(m, r, turn)}, even(3).trembling(0.1f), town::timber);
    // its paddle
    c.draw(Path{onCircle(m, r * 0.86f, turn - 0.012f), onCircle(m, r * 1.08f, turn - 0.012f),
                onCircle(m, r * 1.08f, turn + 0.05f), onCircle(m, r * 0.86f, turn + 0.05f)},
           town::brownTiles, 1);
  }
  c.outline(Path::oval(m, {r, r}), even(4.5f).trembling(0.1f), lit(town::timber, 0.6f));
  c.outline(Path::oval(m, {r, r}), even(2.5f).trembling(0.1f), town::timber);
  c.paint([=](Vec2 p) { return disc(p, m, r * 0.13f); }, ink::wood);
}

// The eight signs around yin and yang; an eighth of a turn in a clip.
void trigrams(Canvas& c, const Options& o, float t) {
  Vec2 m = o.centre();
  float r = o.w() * 0.46f;
  c.paint([=](Vec2 p) { return disc(p, m, r); }, tone(0x241a16, 0.75f), 2);
  for (int i = 0; i < 8; ++i) {
    for (int line = 0; line < 3; ++line) {
      float reach = r * (0.64f + 0.12f * float(line));
      float turn = (float(i) + t) / 8;
      float halfArc = 0.05f - 0.006f * float(line);
      c.stroke(Path{onCircle(m, reach, turn - halfArc), onCircle(m, reach, turn + halfArc)}, even(r * 0.07f),
               ink::lightGold);
    }
  }
  drawYinYang(c, m, r * 0.5f);
}

// A sphere of rings by which the stars' places are measured.
void sphere(Canvas& c, const Options& o, float t) {
  Vec2 m = o.centre();
  float r = o.w() * 0.44f;
  c.paint([=](Vec2 p) { return disc(p, m, r * 0.3f); },
          gradient(tone(0xffe6a0), tone(0x9a6a20), m.y - r * 0.3f, m.y + r * 0.3f));
  for (int i = 0; i < 3; ++i) {
    float halfWidth = std::fabs(std::cos((t + float(i)) / 3 * kPi)) * r + 0.5f;
    c.outline(Path::oval(m, {halfWidth, r}), even(3.4f), tone(0x4a2a10));
    c.outline(Path::oval(m, {halfWidth, r}), even(2), i == 1 ? ink::lightGold : ink::gold);
  }
  c.outline(Path::oval(m, {r, r * 0.22f}), even(2), ink::gold);
}

void light(Canvas& c, const Options& o, float t) {
  Vec2 m = o.centre();
  Tone base = o.tone(tone(0xffc860));
  float strength = 0.65f + 0.35f * std::sin(t * kFullTurn);
  c.wash([=](Vec2 p) {
    float r = length({(p.x - m.x) / m.x, (p.y - m.y) / m.y});
    return faded(base, strength * std::pow(std::max(0.f, 1 - r), 2.f));
  });
}

// Circles on water, one spreading while the other fades.
void ripples(Canvas& c, const Options& o, float t) {
  struct {
    Vec2 at;
    float begin;
  } constexpr rings[] = {{{0.3f, 0.4f}, 0}, {{0.68f, 0.6f}, 0.45f}, {{0.5f, 0.25f}, 0.75f}};
  for (auto& ring : rings) {
    float age = std::fmod(t - ring.begin + 1, 1.f);
    float half = (0.05f + 0.24f * age) * o.w();
    c.outline(Path::oval({ring.at.x * o.w(), ring.at.y * o.h()}, {half, half * 0.4f}), even(2).trembling(0.3f),
              tone(0xffffff, 0.65f * (1 - age) * std::min(1.f, age * 6)));
  }
}

// Seen from above; flies to the right. "glide" keeps its wings out, otherwise they beat.
void eagle(Canvas& c, const Options& o, float t) {
  Canvas in = c.placed(o.centre(), o.h() / 84);
  float spread = 0.7f + 0.3f * std::sin(2 * t * kFullTurn);  // of the wings: 1 is flat
  if (o.has("glide")) spread = 0.97f + 0.03f * std::sin(t * kFullTurn);

  for (float side : {-1.f, 1.f}) {
    auto onWing = [=](float x, float y) {  // a place on the wing; y counts from the body
      return Vec2{x - (1 - spread) * y * 0.5f, side * (3 + y * spread)};
    };
    Tone plumage = lit(tone(0x6a4a30), side < 0 ? 0.82f : 1);
    for (int i = 0; i < 5; ++i) {  // the outer feathers, spread like fingers
      float x = 9 - float(i) * 5.5f;
      in.draw(Path{onWing(x + 3, 25), onWing(x - 2 - float(i), 39 - float(i) * 2.2f), onWing(x - 3, 24)},
              lit(plumage, 0.7f), 0.9f);
    }
    in.draw(
        rounded({onWing(14, 0), onWing(17, 12), onWing(13, 27), onWing(2, 29), onWing(-12, 25), onWing(-9, 10),
                 onWing(-12, 0)}),
        [=](Vec2 p) { return lit(plumage, 1.15f - 0.3f * smoothstep(8, 30, std::fabs(p.y))); }, 1.2f);
  }

  // tail, body, head, beak
  in.draw(Path{{-18, -3}, {-36, -9}, {-39, 0}, {-36, 9}, {-18, 3}}, tone(0xe8dcc4), 1);
  in.draw(Path::oval({-2, 0}, {21, 6.5f}), gradient(tone(0x8a6440), tone(0x5a3c26), -7, 7), 1.2f);
  in.draw(Path::oval({21, 0}, {7, 5}), tone(0xf4ead4), 1.1f);
  in.draw(Path{{26, -2.5f}, {34, 0}, {26, 2.5f}}, ink::amber, 0.8f);
}

void smoke(Canvas& c, const Options& o, float t) {
  Tone base = o.tone(tone(0xe8e0d0));
  for (int i = 0; i < 5; ++i) {  // clouds that rise and dissolve
    float age = std::fmod(t + float(i) / 5, 1.f);
    float r = o.w() * (0.08f + 0.2f * age);
    Vec2 at{o.w() * (0.5f + 0.16f * std::sin(age * 5 + float(i))), o.h() * (0.95f - 0.75f * age)};
    c.paint(
        [=](Vec2 p) {
          return disc(p, at, r) + r * 0.7f * (clouds(p.x * 0.12f + float(i) * 9, p.y * 0.12f, 3) - 0.45f);
        },
        faded(base, 0.6f * (1 - age) * std::min(1.f, age * 8)), r);
  }
}

void sparkles(Canvas& c, const Options& o, float t) {
  Tone base = o.tone(tone(0xffe6a0));
  for (int i = 0; i < 14; ++i) {
    float turn = chance(i, 3);
    float reach = o.w() * 0.46f * std::sqrt(t) * (0.4f + 0.6f * chance(i, 5));
    float size = 7 * (1 - t) + 1;
    Vec2 at = onCircle(o.centre(), reach, turn);
    c.paint(
        {at.x - size, at.y - size, 2 * size, 2 * size},
        [=](Vec2 p) {
          return (std::sqrt(std::fabs(p.x - at.x)) + std::sqrt(std::fabs(p.y - at.y))) * std::sqrt(size) - size;
        },
        faded(paler(base, chance(i, 7)), 1 - t * t), 1.5f);
  }
}

// Light that runs around the frame of a picture.
void runningFrame(Canvas& c, const Options& o, float t) {
  Tone base = o.tone(ink::gold);
  Vec2 m = o.centre();
  float margin = 9;
  c.wash([=](Vec2 p) {
    float d = std::fabs(box(p, m, {m.x - margin, m.y - margin}, 5));
    float turn = std::atan2(p.y - m.y, p.x - m.x) / kFullTurn + 1 - t;
    float nearness = std::fmod(turn * 2, 1.f);  // to the next of the two lights that run round
    float strength = 0.35f + 0.65f * nearness * nearness;
    return faded(paler(base, 0.35f + 0.5f * nearness),
                 within01((std::exp(-d * d * 0.5f) + 0.4f * std::exp(-d * d * 0.05f)) * strength));
  });
}

// A band of light that passes from left to right.
void beam(Canvas& c, const Options& o, float t) {
  float middle = o.w() * (t * 1.3f - 0.15f);
  float half = o.w() * 0.16f;
  c.wash([=, h = o.h()](Vec2 p) {
    float d = (p.x - middle) / half;
    float down = p.y / h * 2 - 1;  // from -1 to 1
    return tone(0xfff0b8, std::exp(-2 * d * d) * (1 - down * down));
  });
}

constexpr Clip kClips[] = {
    {"flag", flag},         {"flame", flame},   {"gear", gear},         {"waterWheel", waterWheel},
    {"trigrams", trigrams}, {"sphere", sphere}, {"light", light},       {"ripples", ripples},
    {"eagle", eagle},       {"smoke", smoke},   {"sparkles", sparkles}, {"frame", runningFrame},
    {"beam", beam}};

void clip(Canvas& c, const Options& o) {
  constexpr int pictures = 20;
  float t = float(o.number() % pictures) / pictures;
  for (auto& kind : kClips)
    if (o.word(0) == kind.name) kind.paint(c, o, t);
}

// A clip's words are the names in kClips, and what those understand.
constexpr Look kLooks[] = {
    {"clip", clip,
     "flag flame gear waterWheel trigrams sphere light ripples eagle smoke sparkles frame beam glide COLOUR"}};

}  // namespace

std::span<const Look> clipLooks() { return kLooks; }

}  // namespace paint
