// The great bulls in the armies of rebels and bandits: one in iron, one with fire on its back. The world boss is such a
// fiery one. Facing left, each part about the joint that it turns on, as in soldiers.cpp.
#include "platform/scene/paint/look.h"

namespace paint {

namespace {

constexpr Tone kSteel = tone(0xa9b6be);
constexpr Tone kBrass = tone(0xdca544);
constexpr Tone kHorn = tone(0xe8dcc0);
constexpr Tone kHoof = tone(0x241a18);
constexpr int kIronBull = 502;  // its model

struct Bull {
  bool isArmoured;  // in iron; the other one burns
  Tone hide, cloth;

  Bull(const Options& o)
      : isArmoured(o.number() == kIronBull),
        hide(isArmoured ? tone(0x4a4442) : tone(0x6e2f22)),
        cloth(o.tone(ink::red)) {}
};

void flame(Canvas& c, Vec2 foot, float height, float lean) {
  auto tongue = [=](float k) {  // the flame's outline, smaller by k
    Vec2 tip = foot + Vec2{lean, -height} * k;
    return rounded({foot + Vec2{-0.3f, 0} * height * k, foot + Vec2{-0.32f * height, -0.42f * height} * k, tip,
                    foot + Vec2{0.3f * height, -0.4f * height} * k, foot + Vec2{0.28f, 0} * height * k});
  };
  c.draw(tongue(1), gradient(tone(0xffa62b), tone(0xd8341a), foot.y - height, foot.y), 1.2f, tone(0x7a1c10));
  c.paint(tongue(0.6f), gradient(tone(0xfff2b0), tone(0xffc23c), foot.y - height * 0.6f, foot.y));
}

void trunk(Canvas& c, const Bull& b) {
  if (!b.isArmoured)
    for (int i = 0; i < 6; ++i) flame(c, {-40 + 17 * float(i), -30 + 2 * float(i)}, i % 2 ? 24.f : 34.f, 9);

  // the body, its belly in the shade
  c.draw(rounded({{-60, -8},
                  {-52, -32},
                  {-32, -44},
                  {-8, -38},
                  {20, -32},
                  {46, -30},
                  {59, -14},
                  {56, 8},
                  {44, 21},
                  {20, 18},
                  {-6, 27},
                  {-34, 30},
                  {-55, 16}}),
         shaded(b.hide, -46, 34), 2);
  c.paint(rounded({{-52, 14}, {-30, 12}, {-4, 16}, {20, 10}, {46, 14}, {20, 18}, {-6, 26}, {-34, 29}}),
          lit(b.hide, 0.5f));

  for (int i = 0; i < 7; ++i) {  // the shaggy shoulder
    float x = -50 + 6.f * float(i);
    float y = 4 + 10 * chance(i, 3);
    c.stroke(line({{x, y - 26}, {x - 3, y - 10}, {x + 1, y}}), tapered(2.4f, 0.5f, 0.2f).trembling(0.3f),
             lit(b.hide, 0.42f));
  }

  if (b.isArmoured) {  // iron plates with spikes
    c.draw(rounded({{-28, -42}, {10, -37}, {44, -32}, {54, -12}, {50, 8}, {14, 12}, {-22, 16}, {-34, -8}}),
           shaded(kSteel, -44, 18), 1.8f);
    for (int row = 0; row < 4; ++row) {
      c.stroke(line({{-30 + 2.f * float(row), -28 + 12 * float(row)},
                     {10, -25 + 11 * float(row)},
                     {50, -22 + 9 * float(row)}}),
               even(1.6f).trembling(0.2f), tone(0x4d585f));
    }
    for (int i = 0; i < 4; ++i) {
      c.draw(Path{{-22 + 20 * float(i), -40 + 2.5f * float(i)},
                  {-14 + 20 * float(i), -55 + 2.5f * float(i)},
                  {-8 + 20 * float(i), -38 + 2.5f * float(i)}},
             shaded(kSteel, -56, -36), 1.3f);
    }
  } else {  // a cloth with golden hems and a disc
    c.draw(rounded({{-14, -38}, {14, -33}, {18, -6}, {12, 16}, {-12, 18}, {-18, -6}}), shaded(b.cloth, -40, 20), 1.5f);
    c.stroke(line({{-15, -28}, {1, -25}, {17, -24}}), even(2.6f), kBrass);
    c.stroke(line({{-14, 9}, {1, 10}, {15, 7}}), even(2.6f), kBrass);
    c.draw(Path::oval({1, -8}, {8, 8}), kBrass, 1.3f);
    c.paint(Path::oval({1, -8}, {4.5f, 4.5f}), tone(0x7a1c10));
  }
}

void horn(Canvas& c, Vec2 foot, float size) {
  Path shape = rounded({{0, 2}, {-14, -3}, {-28, -16}, {-31, -38}, {-22, -22}, {-8, -14}, {6, -11}});
  c.draw(shape.moved(foot, size, size), gradient(kHorn, tone(0x8a6a48), foot.y - 36 * size, foot.y + 4), 1.6f);
}

void head(Canvas& c, const Bull& b) {
  horn(c, {4, -22}, 0.85f);
  c.draw(rounded({{8, -20},
                  {17, 0},
                  {9, 18},
                  {-8, 25},
                  {-25, 36},
                  {-40, 37},
                  {-48, 27},
                  {-42, 12},
                  {-33, -5},
                  {-22, -20},
                  {-6, -26}}),
         shaded(b.hide, -28, 40), 1.9f);

  // the muzzle, with a ring in its nose
  c.draw(rounded({{-34, 18}, {-26, 30}, {-30, 37}, {-42, 38}, {-49, 29}, {-43, 19}}),
         shaded(lit(b.hide, 0.62f), 16, 40), 1.2f);
  c.paint(Path::oval({-43, 27}, {2.6f, 2}), kHoof);
  c.outline(Path::oval({-45, 35}, {5, 5.5f}), even(2.2f), kBrass);
  c.stroke(line({{-38, 34}, {-28, 31}, {-22, 27}}), tapered(1.4f, 0.8f, 0.3f), kHoof);
  // ear
  c.draw(rounded({{-2, -20}, {10, -24}, {20, -18}, {12, -11}, {2, -12}}), shaded(lit(b.hide, 0.8f), -26, -8), 1.3f);

  if (b.isArmoured) {  // an iron mask
    c.draw(rounded({{-28, -14}, {-16, -22}, {-6, -18}, {-14, -8}, {-28, 14}, {-37, 20}, {-36, 6}}),
           shaded(kSteel, -24, 22), 1.4f);
  } else {
    for (int i = 0; i < 5; ++i) {  // its mane
      float x = -16 + 6 * float(i);
      c.stroke(line({{x, -25}, {x - 6, -16}, {x - 7, -6 + 3 * chance(i, 8)}}), tapered(3.4f, 0.6f, 0.2f),
               lit(b.hide, 0.4f));
    }
  }

  c.paint(Path::oval({-24, 0}, {5.6f, 4.4f}), kHoof);  // burning eyes
  c.paint(Path::oval({-25, 0.5f}, {3.6f, 2.6f}), gradient(tone(0xfff2b0), tone(0xff6a1e), -2, 3));
  c.stroke(line({{-33, -6}, {-24, -6}, {-16, -2}}), tapered(3, 0.5f, 0.8f), lit(b.hide, 0.35f));
  horn(c, {-12, -18}, 1.05f);
}

void leg(Canvas& c, const Bull& b) {
  c.draw(rounded({{-12, -7}, {11, -7}, {12, 9}, {6, 23}, {7, 37}, {-8, 37}, {-7, 22}, {-13, 8}}),
         shaded(b.hide, -8, 44), 1.6f);
  for (int i = 0; i < 4; ++i)
    c.stroke(line({{-7 + 4.f * float(i), 26}, {-9 + 4.5f * float(i), 37}}), tapered(2.4f, 0.6f, 0.2f),
             lit(b.hide, 0.45f));
  c.draw(Path{{-9, 36}, {8, 36}, {10, 44}, {-12, 44}}, shaded(kHoof, 32, 46), 1.3f);
}

void tail(Canvas& c, const Bull& b) {
  c.stroke(line({{0, 0}, {14, 2}, {24, 14}, {26, 28}}), tapered(6.4f, 1, 0.7f), ink::black);
  c.stroke(line({{0, 0}, {14, 2}, {24, 14}, {26, 28}}), tapered(4, 1, 0.7f), b.hide);
  if (b.isArmoured) {
    c.draw(rounded({{23, 26}, {30, 27}, {32, 40}, {27, 46}, {21, 38}}), kHoof, 1);
  } else {
    flame(c, {27, 42}, 24, 9);
  }
}

// All parts on one sheet: model/bull/skeleton.atlas says where each lies.
void sheet(Canvas& c, const Options& o) {
  Bull b(o);
  Canvas trunkPart = c.placed({80, 60});
  Canvas headPart = c.placed({230, 66});
  Canvas legPart = c.placed({18, 122});
  Canvas tailPart = c.placed({48, 128});
  trunk(trunkPart, b);
  head(headPart, b);
  leg(legPart, b);
  tail(tailPart, b);
  c.shadow({175, 130}, {62, 10}, 0.45f);
}

void icon(Canvas& c, const Options& o) {
  Bull b(o);
  Vec2 m = o.centre();
  c.paint([=](Vec2 p) { return box(p, m, m, 5); },
          [=](Vec2 p) { return mix(tone(0xd8893a), tone(0x4a1a12), length({p.x - m.x, p.y - m.y}) / o.w() * 1.4f); });
  float k = o.h() / 104;
  Canvas in = c.placed({o.w() * 0.66f, o.h() * 0.6f}, k);
  head(in, b);
}

constexpr Look kLooks[] = {{"bullIcon", icon, "COLOUR"}, {"bullSheet", sheet, "COLOUR"}};

}  // namespace

std::span<const Look> beastLooks() { return kLooks; }

}  // namespace paint
