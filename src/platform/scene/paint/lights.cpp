// Soft lights behind other things.
#include "platform/scene/paint/look.h"

namespace paint {

namespace {

// A soft round light, with "rays" in it or without.
void glow(Canvas& c, const Options& o) {
  Tone base = o.tone(tone(0xffe7a8));
  Vec2 m = o.centre();
  bool rays = o.has("rays");
  c.wash([=](Vec2 p) {
    Vec2 q{(p.x - m.x) / m.x, (p.y - m.y) / m.y};
    float r = length(q);
    if (r >= 1) return Tone{};
    float light = (1 - r) * (1 - r);
    if (rays) light *= 0.35f + 0.9f * noise(std::atan2(q.y, q.x) * 5.1f + 40, 3);
    return faded(base, within01(light * 1.3f));
  });
}

// A burst of ink behind a number.
void splash(Canvas& c, const Options& o) {
  Tone base = o.tone(ink::red);
  Vec2 m = o.centre();
  c.wash([=](Vec2 p) {
    Vec2 q{(p.x - m.x) / m.x, (p.y - m.y) / m.y};
    float r = length(q);
    float ray = noise(std::atan2(q.y, q.x) * 6 + 40, 2);
    float reach = 0.45f + 0.55f * ray * ray;
    return faded(lit(base, 0.7f + 0.5f * ray), 0.85f * (1 - smoothstep(reach * 0.8f, reach, r)));
  });
}

constexpr Look kLooks[] = {{"glow", glow, "COLOUR rays"}, {"splash", splash, "COLOUR"}};

}  // namespace

std::span<const Look> lightLooks() { return kLooks; }

}  // namespace paint
