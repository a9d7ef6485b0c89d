// Lights and airs, mostly laid over others: glows, sparks, smoke, rain.
#include "platform/scene/paint/look.h"

namespace paint {

namespace {

// A soft light: rays and a glow, added to what is below or just laid over it.
void glow(Canvas& c, const Order& o) {
  Tone base = o.tone(tone(0xffe7a8));
  Vec2 m = o.centre();
  bool rays = o.has("rays");
  c.wash([=](Vec2 p) {
    Vec2 q{(p.x - m.x) / m.x, (p.y - m.y) / m.y};
    float r = length(q);
    if (r >= 1) return Tone{};
    float light = (1 - r) * (1 - r);
    if (rays) light *= 0.35f + 0.9f * noise(std::atan2(q.y, q.x) * 5.1f + 40, 3);
    return clear(base, within01(light * 1.3f));
  });
}

// A burst of ink behind a number.
void splash(Canvas& c, const Order& o) {
  Tone base = o.tone(ink::red);
  Vec2 m = o.centre();
  c.wash([=](Vec2 p) {
    Vec2 q{(p.x - m.x) / m.x, (p.y - m.y) / m.y};
    float r = length(q), ray = noise(std::atan2(q.y, q.x) * 6 + 40, 2), reach = 0.45f + 0.55f * ray * ray;
    return clear(lit(base, 0.7f + 0.5f * ray), 0.85f * (1 - smooth(reach * 0.8f, reach, r)));
  });
}

// Where a point lies in the picture, from -1 to 1.
Vec2 within(Vec2 p, const Order& o) { return {p.x / o.w() * 2 - 1, p.y / o.h() * 2 - 1}; }

void spark(Canvas& c, const Order& o) {
  Tone base = o.tone(tone(0xfff0b8));
  c.wash([&](Vec2 p) {
    Vec2 q = within(p, o);
    float r = length(q), rays = 0.03f / (0.03f + std::fabs(q.x * q.y) * 6);
    return clear(mix(base, tone(0xffffff), 1 - r * 1.6f), within01((1 - r) * (rays * 0.9f + 0.5f * (1 - r) * (1 - r))));
  });
}

void smoke(Canvas& c, const Order& o) {
  Tone base = o.tone(tone(0xe9e2d4));
  float seed = float(o.number(1)) * 3.1f;
  c.wash([&](Vec2 p) {
    float r = length(within(p, o)) + 1.1f * (clouds(p.x / o.w() * 4 + seed, p.y / o.h() * 4) - 0.42f);
    return clear(lit(base, 0.85f + 0.3f * (1 - r)), 0.75f * (1 - smooth(0.25f, 0.85f, r)));
  });
}

// A ring that runs outwards, as on water.
void wave(Canvas& c, const Order& o) {
  Tone base = o.tone(tone(0xffe9b0));
  c.wash([&](Vec2 p) {
    float r = length(within(p, o)), band = 1 - std::fabs(r - 0.8f) / 0.16f;
    return clear(base, r < 0.8f ? within01(0.15f + band) * smooth(0.2f, 0.8f, r) : within01(band));
  });
}

// Fades to both ends; a thin and tall one is rain.
void beam(Canvas& c, const Order& o) {
  Tone base = o.tone(tone(0xfff3c8));
  bool upright = o.h() > o.w();
  c.wash([&](Vec2 p) {
    Vec2 q = within(p, o);
    float along = upright ? q.y : q.x, across = upright ? q.x : q.y;
    return clear(base, (1 - along * along) * (1 - smooth(0, 1, std::fabs(across))));
  });
}

constexpr Look looks[] = {{"glow", glow},   {"splash", splash}, {"spark", spark},
                          {"smoke", smoke}, {"wave", wave},     {"beam", beam}};

}  // namespace

std::span<const Look> lightLooks() { return looks; }

}  // namespace paint
