// What effects are made of. Lights are white, so that an effect can give them any colour; clouds, petals and signs have
// their own.
#include "platform/scene/paint/look.h"

namespace paint {

namespace {

constexpr float kPi = 3.14159265f;

float square(float v) { return v * v; }
// A bell: 1 at 0, nearly nothing beyond `width`.
float bell(float v, float width) { return std::exp(-3 * square(v / width)); }

// How bright a light is at a place from -1 to 1.
struct Light {
  std::string_view name;
  float (*at)(Vec2 q);
};
constexpr Light kLights[] = {
    {"glow", [](Vec2 q) { return std::pow(std::max(0.f, 1 - length(q)), 2.1f); }},
    {"dot",
     [](Vec2 q) {
       float r = length(q);
       return smoothstep(0.45f, 0.25f, r) + 0.5f * square(std::max(0.f, 1 - r));
     }},
    {"spark",  // a star of four thin points
     [](Vec2 q) {
       float r = length(q);
       float thin = std::sqrt(std::fabs(q.x)) + std::sqrt(std::fabs(q.y));
       return 1.6f * std::max(0.f, 0.97f - thin) + bell(r, 0.4f) * 0.9f;
     }},
    {"streak",  // a line of light, upright
     [](Vec2 q) {
       return std::pow(std::max(0.f, 1 - std::fabs(q.y)), 1.5f) * (bell(q.x, 0.3f) + 0.3f * bell(q.x, 0.9f));
     }},
    {"ring",
     [](Vec2 q) {
       float d = length(q) - 0.82f;
       return bell(d, 0.05f) + 0.45f * bell(d, d < 0 ? 0.3f : 0.17f);
     }},
    {"rays",  // uneven, as through dust
     [](Vec2 q) {
       float r = length(q);
       float a = std::atan2(q.y, q.x) / kPi;
       // The other half takes other noise, so that it is no mirror image.
       float ray = 0.6f * noise(std::fabs(a) * 17 + (a < 0 ? 60 : 20), 3) +
                   0.4f * noise(std::fabs(a) * 41 + (a < 0 ? 90 : 40), 9);
       return std::pow(std::max(0.f, 1 - r), 1.2f) * smoothstep(0.32f, 0.72f, ray) * smoothstep(0, 0.15f, r) +
              0.5f * bell(r, 0.4f);
     }},
    {"beams",  // twelve alike, for what turns
     [](Vec2 q) {
       float r = length(q);
       float a = std::atan2(q.y, q.x) * 12 / (2 * kPi);
       float beam = smoothstep(0.30f, 0.16f + 0.1f * (1 - r), std::fabs(a - std::round(a)));
       return beam * smoothstep(1, 0.25f, r) * smoothstep(0.02f, 0.3f, r);
     }},
    {"slash",  // a stroke of a blade
     [](Vec2 q) {
       float outer = length({q.x, q.y + 0.25f}) - 0.95f;
       float inner = length({q.x * 0.9f, q.y + 0.75f}) - 0.95f;
       float along = smoothstep(1, 0.2f, std::fabs(q.x));
       return outer < 0 && inner > 0 ? along * std::min(1.f, inner * 6) * std::min(1.f, -outer * 9) : 0.f;
     }},
    {"sheen",  // a slanting band, for what passes over a surface
     [](Vec2 q) {
       float x = q.x + q.y * 0.35f;
       return (0.75f * bell(x + 0.1f, 0.3f) + 0.4f * bell(x - 0.42f, 0.09f)) * smoothstep(1, 0.6f, std::fabs(q.y));
     }},
    {"smoke",
     [](Vec2 q) {
       float r = length(q) + 0.55f * (clouds(q.x * 2.2f + 30, q.y * 2.2f + 7, 3) - 0.42f);
       return 0.8f * smoothstep(0.95f, 0.1f, r);
     }},
    {"brush",  // one turn of a full brush; the ink runs out
     [](Vec2 q) {
       float r = length(q);
       float turn = std::fmod(std::atan2(q.y, q.x) / (2 * kPi) + 1.2f, 1.f);
       float half = 0.04f + 0.1f * smoothstep(0, 0.12f, turn) * (1 - 0.75f * turn);
       float off = (r - 0.78f - 0.05f * turn + 0.015f * noise(turn * 30, 5)) / half;
       float hairs = smoothstep(turn * 0.95f - 0.3f, turn * 0.95f - 0.1f, noise(off * 4.5f + 20, turn * 3));
       return smoothstep(1, 0.8f, std::fabs(off)) * hairs * smoothstep(0, 0.015f, turn) * smoothstep(1, 0.9f, turn);
     }},
    {"ripple",
     [](Vec2 q) {
       float d = length(q) - 0.8f;
       float a = std::atan2(q.y, q.x);
       return bell(d, 0.1f) * (0.35f + 0.65f * smoothstep(0.3f, 0.6f, noise(a * 2 + 20, 4)));
     }},
};

void light(Canvas& c, const Options& o) {
  Vec2 m = o.centre();
  for (auto& kind : kLights) {
    if (o.has(kind.name))
      c.wash([&](Vec2 p) { return tone(0xffffff, within01(kind.at({(p.x - m.x) / m.x, (p.y - m.y) / m.y}))); });
  }
}

// The lights that blows are made of, on one sheet: effect/skeleton/hit/skeleton.atlas says where each lies.
void lightSheet(Canvas& c, const Options&) {
  struct {
    std::string_view name;
    Rect area;
  } constexpr cells[] = {{"glow", {0, 0, 100, 100}},   {"rays", {100, 0, 150, 150}},  {"ring", {250, 0, 110, 110}},
                         {"slash", {0, 100, 100, 50}}, {"smoke", {250, 110, 60, 60}}, {"streak", {310, 110, 16, 60}},
                         {"spark", {326, 110, 34, 34}}};

  for (auto& cell : cells) {
    for (auto& kind : kLights) {
      if (kind.name == cell.name) {
        c.wash(cell.area, [&, r = cell.area](Vec2 p) {
          return tone(0xffffff, within01(kind.at({(p.x - r.x) / r.width * 2 - 1, (p.y - r.y) / r.height * 2 - 1})));
        });
      }
    }
  }
}

// Light along the edge of a rounded square or button, soft to the outside.
void frameLight(Canvas& c, const Options& o) {
  float margin = float(o.number(14));
  c.wash([&](Vec2 p) {
    float d = box(p, o.centre(), {o.w() / 2 - margin, o.h() / 2 - margin}, 9);
    return tone(0xffffff, within01(bell(d, 2.6f) + 0.65f * bell(d, d > 0 ? margin * 0.8f : margin * 0.5f)));
  });
}

// Long and flat: soft banks before one another, white above, that dissolve towards their feet and ends.
void cloud(Canvas& c, const Options& o) {
  struct Bank {
    float x, y, half, high;
  };
  constexpr Bank shapes[][6] = {{{0.56f, 0.36f, 0.2f, 0.2f},
                                 {0.36f, 0.48f, 0.22f, 0.22f},
                                 {0.7f, 0.54f, 0.24f, 0.2f},
                                 {0.22f, 0.68f, 0.2f, 0.15f},
                                 {0.52f, 0.7f, 0.3f, 0.2f},
                                 {0.8f, 0.76f, 0.18f, 0.12f}},
                                {{0.38f, 0.38f, 0.18f, 0.2f},
                                 {0.62f, 0.44f, 0.24f, 0.22f},
                                 {0.26f, 0.56f, 0.22f, 0.18f},
                                 {0.78f, 0.66f, 0.2f, 0.15f},
                                 {0.46f, 0.7f, 0.32f, 0.2f},
                                 {0.18f, 0.78f, 0.16f, 0.1f}}};

  constexpr float within = 0.9f;  // flat ovals fade out far beyond their ends, which the picture would cut off
  float h = o.h();
  float w = o.w() * within;
  float left = (o.w() - w) / 2;

  for (const Bank& bank : shapes[o.number(1) & 1]) {
    Vec2 at{left + bank.x * w, bank.y * h};
    Vec2 half{bank.half * w, bank.high * h};
    c.paint([=](Vec2 p) { return oval(p, at, half); },
            [=](Vec2 p) {
              float below = (p.y - at.y + half.y) / (2 * half.y);
              return faded(mix(tone(0xffffff), tone(0xcfdcdc), below), 1 - smoothstep(0.35f, 1, below));
            },
            h * 0.09f);
  }
}

// Heaps of mist without an edge.
void mistHeap(Canvas& c, const Options& o) {
  struct Head {
    float x, y, r;
  };
  constexpr Head shapes[][7] = {
      {{0.5f, 0.40f, 0.30f},
       {0.3f, 0.52f, 0.24f},
       {0.7f, 0.53f, 0.25f},
       {0.16f, 0.68f, 0.17f},
       {0.85f, 0.68f, 0.16f},
       {0.42f, 0.7f, 0.2f},
       {0.62f, 0.7f, 0.2f}},
      {{0.36f, 0.42f, 0.3f},
       {0.6f, 0.5f, 0.25f},
       {0.18f, 0.6f, 0.2f},
       {0.78f, 0.64f, 0.18f},
       {0.5f, 0.7f, 0.21f},
       {0.3f, 0.7f, 0.2f},
       {0.9f, 0.74f, 0.1f}},
  };

  float h = o.h();
  float w = o.w();
  c.wash([&](Vec2 p) {
    float density = 0;
    for (const Head& head : shapes[o.number(1) & 1])
      density += bell(length(p - Vec2{head.x * w, head.y * h}), head.r * h * 1.35f);
    density += 0.7f * (clouds(p.x * 5 / h, p.y * 5 / h) - 0.5f) * std::min(density, 1.f);
    return faded(mix(tone(0xffffff), tone(0xe4ddcc), (p.y / h - 0.45f) * 1.6f), 0.95f * smoothstep(0.12f, 1, density));
  });
}

void petal(Canvas& c, const Options& o) {
  float w = o.w();
  float h = o.h();
  Tone base = o.tone(tone(0xf3a9b8));
  c.paint(rounded({{w * 0.5f, h * 0.06f},
                   {w * 0.88f, h * 0.4f},
                   {w * 0.72f, h * 0.82f},
                   {w * 0.5f, h * 0.94f},
                   {w * 0.26f, h * 0.8f},
                   {w * 0.1f, h * 0.38f}}),
          gradient(paler(base, 0.65f), base, 0, h));
}

void taiji(Canvas& c, const Options& o) {
  c.paint([m = o.centre()](Vec2 p) { return disc(p, m, m.x - 1); }, ink::gold);
  drawYinYang(c, o.centre(), o.w() / 2 - 3);
}

// A hand that points to the upper left: sleeve, cuff, skin, the lines between the bent fingers.
void pointingHand(Canvas& c, const Options& o) {
  Canvas in = c.placed({0, 0}, o.w() / 100);
  constexpr Tone skin = tone(0xf4cda4);
  constexpr Tone shade = tone(0xd99a6c);

  in.draw(rounded({{60, 70}, {90, 62}, {97, 80}, {98, 103}, {74, 104}, {56, 88}}),
          gradient(tone(0xc8402c), tone(0x7a1c12), 60, 108), 2.4f);
  in.draw(rounded({{56, 74}, {76, 60}, {86, 70}, {70, 90}, {60, 90}}), gradient(tone(0xf6e3b4), ink::gold, 60, 92), 2);
  in.draw(
      rounded(
          {{9, 10}, {18, 7}, {40, 31}, {56, 33}, {70, 42}, {78, 58}, {66, 74}, {50, 76}, {36, 66}, {30, 50}, {12, 22}}),
      gradient(skin, shade, 8, 84), 2.4f);

  for (const Path& fold : {line({{31, 50}, {42, 46}, {48, 52}}), line({{35, 60}, {46, 54}, {53, 60}}),
                           line({{44, 69}, {52, 62}, {60, 66}})})
    in.stroke(fold, tapered(2, 0.8f, 0.6f).trembling(0.1f), tone(0x6b3a22));
}

void exclamation(Canvas& c, const Options& o) {
  Canvas in = c.placed({0, 0}, o.h() / 60);
  auto drawMark = [&](auto colour, float rim) {  // its stroke and its dot
    in.paint(
        [=](Vec2 p) {
          return std::min(box(p, {22, 22}, {7 + rim - (p.y - 4) * 0.09f, 18 + rim}, 5), disc(p, {22, 51}, 5.6f + rim));
        },
        colour);
  };
  drawMark(tone(0x3a0d08), 3);
  drawMark(gradient(tone(0xfff0a8), tone(0xe8891e), 4, 56), 0);
}

// A light's words are the names in kLights.
constexpr Look kLooks[] = {{"light", light, "glow dot spark streak ring rays beams slash sheen smoke brush ripple"},
                           {"lightSheet", lightSheet},
                           {"frameLight", frameLight},
                           {"cloud", cloud},
                           {"mist", mistHeap},
                           {"petal", petal, "COLOUR"},
                           {"taiji", taiji},
                           {"pointer", pointingHand},
                           {"exclamation", exclamation}};

}  // namespace

void drawYinYang(Canvas& c, Vec2 centre, float r) {
  constexpr float edge = 0.5f;
  c.paint([=](Vec2 p) { return disc(p, centre, r); },
          [=](Vec2 p) {
            auto inside = [&](float y, float radius) {
              return smoothstep(edge, -edge, disc(p, {centre.x, centre.y + y}, radius));
            };
            float light = smoothstep(-edge, edge, p.x - centre.x);
            light += (1 - light) * inside(-r / 2, r / 2);
            light *= 1 - inside(r / 2, r / 2);
            light += inside(r / 2, r / 7) - inside(-r / 2, r / 7);
            return mix(tone(0x241a16), tone(0xf6e8c4), light);
          });
}

std::span<const Look> effectLooks() { return kLooks; }

}  // namespace paint
