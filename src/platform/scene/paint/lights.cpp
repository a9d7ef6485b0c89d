// Soft lights behind other things.
#include "platform/scene/paint/look.h"

namespace paint {

namespace {

// How bright the ray is that leads from the middle to q, from 0 to 1. More `density` makes more rays; each `pattern`
// has others.
float rayTo(Vec2 q, float density, float pattern) { return noise(std::atan2(q.y, q.x) * density + 40, pattern); }

// A soft round light, with "rays" in it or without.
void glow(Canvas& c, const Options& o) {
  Tone base = o.tone(tone(0xffe7a8));
  Vec2 m = o.centre();
  bool hasRays = o.has("rays");
  c.wash([=](Vec2 p) {
    Vec2 q{(p.x - m.x) / m.x, (p.y - m.y) / m.y};  // from -1 to 1
    float r = length(q);
    if (r >= 1) return Tone{};
    float light = (1 - r) * (1 - r);
    if (hasRays) light *= 0.35f + 0.9f * rayTo(q, 5.1f, 3);
    return faded(base, within01(light * 1.3f));
  });
}

// A burst of ink behind a number.
void splash(Canvas& c, const Options& o) {
  Tone base = o.tone(ink::red);
  Vec2 m = o.centre();
  c.wash([=](Vec2 p) {
    Vec2 q{(p.x - m.x) / m.x, (p.y - m.y) / m.y};  // from -1 to 1
    float r = length(q);
    float ray = rayTo(q, 6, 2);
    float reach = 0.45f + 0.55f * ray * ray;
    float opacity = 0.85f * (1 - smoothstep(reach * 0.8f, reach, r));  // the ink thins out at the end of each ray
    return faded(lit(base, 0.7f + 0.5f * ray), opacity);
  });
}

constexpr Look kLooks[] = {{"glow", glow, "COLOUR rays"}, {"splash", splash, "COLOUR"}};

}  // namespace

std::span<const Look> lightLooks() { return kLooks; }

}  // namespace paint
