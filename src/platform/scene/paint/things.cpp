#include "platform/scene/paint/things.h"

#include "platform/scene/paint/look.h"

namespace paint {

using namespace stuff;

void shine(Canvas& c, const std::vector<Vec2>& along, float width) {
  c.stroke(line(along), tapered(width, 0.2f, 0.2f).trembling(0.2f), tone(0xffffff, 0.6f));
}

void coin(Canvas& c, Vec2 centre, float r, Tone metal) {
  c.paint([=](Vec2 p) { return disc(p, centre, r); }, dark);
  c.paint([=](Vec2 p) { return disc(p, centre, r - 1.5f); },
          gradient(paler(metal, 0.5f), lit(metal, 0.65f), centre.y - r, centre.y + r));
  c.paint([=](Vec2 p) { return disc(p, centre, r * 0.72f); },
          gradient(lit(metal, 0.72f), paler(metal, 0.15f), centre.y - r, centre.y + r));
  c.paint([=](Vec2 p) { return box(p, centre, {r * 0.25f, r * 0.25f}); }, dark);
}

void tassel(Canvas& c, Vec2 from, float length, Tone colour) {
  c.stroke(line({from, {from.x + 1, from.y + length * 0.4f}}), even(2), lit(colour, 0.6f));
  const float k = std::min(1.f, length / 15);  // a short one is slender, too
  const float x = from.x + 0.5f;
  const float top = from.y + length * 0.4f;
  const float foot = from.y + length;
  c.draw(Path{{x - 2 * k, top}, {x + 2 * k, top}, {x + 4.2f * k, foot}, {x - 4.2f * k, foot}},
         shiny(colour, from.y, foot), 1.2f);
  for (float side : {-1.f, 1.f}) {
    c.stroke(Path{{x + side * 0.7f * k, top + 1}, {x + side * 1.5f * k, foot - 0.5f}}, even(0.7f), lit(colour, 0.5f));
  }
  c.draw(Path::oval({x, top}, {2.2f * k, 1.6f * k}), brass, 0.9f);
}

static const Thing* thingNamed(std::string_view name) {
  for (auto things : {goods(), desk(), emblems(), treasures(), festive()}) {
    for (auto& thing : things)
      if (thing.name == name) return &thing;
  }
  return nullptr;
}

bool isThing(std::string_view name) { return thingNamed(name); }

bool drawThing(Canvas& canvas, std::string_view name, Vec2 centre, float size) {
  const Thing* thing = thingNamed(name);
  if (!thing) return false;
  Canvas inner = canvas.placed(centre, size / thingSquare);
  // A large thing isn't drawn with a thicker brush.
  if (size > thingSquare) inner.scaleOutlines(std::sqrt(thingSquare / size));
  thing->draw(inner);
  return true;
}

static void thing(Canvas& c, const Options& o) {
  for (auto& word : o.words) drawThing(c, word, o.centre(), std::min(o.w(), o.h()) * 0.96f);
}

static constexpr Look kLooks[] = {{"thing", thing, "THING"}};
std::span<const Look> thingLooks() { return kLooks; }

}  // namespace paint
