// What heroes treasure: blades that have a name of their own, and whole horses.
#include "platform/scene/paint/things.h"

namespace paint {

namespace {

using namespace stuff;

// ---- swords

struct Blade {
  Tone steel, guard, grip, tassel;
  float half = 4;  // of its width
};

// Along the diagonal of the square; at() gives places as if it stood upright, its tip at -36.
void sword(Canvas& c, const Blade& b) {
  Canvas in = c.placed({4, -4.5f}, 0.94f);
  auto at = [](float along, float side) { return Vec2{(-along + side) * 0.7071f, (along + side) * 0.7071f}; };
  const float w = b.half;
  // the blade with its light and its ridge, the guard, the grip and its windings, the pommel
  in.draw({at(-37, 0), at(-31, w), at(11, w), at(11, -w), at(-31, -w)}, shiny(b.steel, -28, 12), 1.8f);
  in.paint(Path{at(-36, 0), at(-30, -w + 1), at(11, -w + 1), at(11, 0)}, tone(0xffffff, 0.3f));
  in.stroke(Path{at(-32, 0), at(10, 0)}, even(1), lit(b.steel, 0.55f));
  in.draw(rounded({at(9, -9), at(12, -10), at(15, -3), at(15, 3), at(12, 10), at(9, 9), at(11, 0)}),
          shiny(b.guard, -2, 16), 1.6f);
  in.draw({at(14, -2.6f), at(14, 2.6f), at(29, 2.6f), at(29, -2.6f)}, shiny(b.grip, 8, 24), 1.6f);
  for (float y : {17.f, 20.5f, 24.f}) in.stroke(Path{at(y, -2.4f), at(y + 1.5f, 2.4f)}, even(1), b.guard);
  in.draw(Path::oval(at(31, 0), {4, 4}), shiny(b.guard, 16, 27), 1.5f);
  tassel(in, at(33, 0), 12, b.tassel);
}

void blueSword(Canvas& c) {  // 青釭: blue steel
  sword(c, {tone(0x7fb0c4), tone(0x3d6f86), tone(0x23323c), tone(0x2f7f94)});
}

void heavenSword(Canvas& c) {  // 倚天: white, with wings of gold
  sword(c, {tone(0xe9eef0), tone(0xf0bc46), silk, silk, 4.6f});
}

void dragonSword(Canvas& c) {  // 太阿: a king's, with gold in its blade
  sword(c, {tone(0xe0b75c), jade, tone(0x6b3a7c), tone(0x8a5ab0), 4.6f});
}

void woodenSword(Canvas& c) { sword(c, {tone(0xc98a52), tone(0x9a5a2e), tone(0x6e3d1e), silk, 4.6f}); }

void twinSwords(Canvas& c) {
  Canvas left = c.placed({0, 0}, 0.95f);
  Canvas right = c.placed({0, 0}, -0.95f, 0.95f);
  sword(left, {tone(0xbfd0d8), brass, tone(0x8f2a1c), silk});
  sword(right, {tone(0xd8d2e2), tone(0xd9d3c2), tone(0x35627c), tone(0x3c7a9c)});
}

// A single edge, broader towards its end.
void sabre(Canvas& c, Tone metal, Tone fittings, Tone grip) {
  c.draw(rounded({{-9, 9}, {3, -7}, {13, -24}, {26, -29}, {24, -11}, {10, 7}, {-1, 17}}), shiny(metal, -28, 16), 1.8f);
  c.stroke(line({{-4, 9}, {8, -6}, {19, -23}}), tapered(1.2f, 1, 0.3f), lit(metal, 0.5f));
  c.draw(rounded({{-17, 5}, {-11, 4}, {1, 15}, {1, 21}, {-6, 18}, {-14, 11}}), shiny(fittings, 2, 22), 1.6f);
  c.draw({{-11, 12}, {-7, 16}, {-18, 27}, {-22, 23}}, shiny(grip, 10, 28), 1.6f);
}

void starSabre(Canvas& c) {  // 七星: seven stars along the blade
  sabre(c, tone(0xc6d3da), brass, tone(0x3c5a8c));
  c.draw(Path::oval({-22, 26}, {3.4f, 3.4f}), brass, 1.3f);
  for (int i = 0; i < 7; ++i) {
    float t = float(i) / 6;
    Vec2 m{2 + 19 * t, 6 - 27 * t + 5 * t * (1 - t)};
    c.paint([=](Vec2 p) { return disc(p, m, 2); }, tone(0x6a4310));
    c.paint([=](Vec2 p) { return disc(p, m, 1.3f); }, tone(0xffd75e));
  }
}

void ringSabre(Canvas& c) {  // 古锭: old dark iron, a ring at its end
  sabre(c, tone(0x7c8488), tone(0x8a5a34), tone(0x3a2a22));
  c.outline(Path::oval({-23, 27}, {4, 4}), even(4.6f), dark);
  c.outline(Path::oval({-23, 27}, {4, 4}), even(2.4f), tone(0xb9824c));
}

void snakeSpear(Canvas& c) {  // its blade winds like a snake, and forks
  c.stroke(Path{{-28, 29}, {6, -5}}, even(5), dark);
  c.stroke(Path{{-28, 29}, {6, -5}}, even(2.8f), tone(0x3c4a5a));
  c.draw(rounded({{4, -9},
                  {10, -11},
                  {9, -17},
                  {16, -18},
                  {16, -24},
                  {23, -24},
                  {29, -31},
                  {28, -21},
                  {29, -15},
                  {22, -13},
                  {23, -7},
                  {15, -6},
                  {12, -1}}),
         shiny(steel, -30, 2), 1.7f);

  c.stroke(line({{9, -6}, {14, -12}, {18, -15}, {22, -20}, {26, -26}}), tapered(1.2f, 1, 0.4f), tone(0x6d7a80));
  c.draw(rounded({{2, -10}, {13, 0}, {5, 11}, {-2, 13}, {-3, 5}, {-8, 1}}), shiny(silk, -10, 12), 1.5f);
  c.stroke(Path{{3, -9}, {12, 0}}, even(4.4f), dark);
  c.stroke(Path{{3, -9}, {12, 0}}, even(2.6f), brass);
}

// ---- horses

enum class Marks { None, Blaze, Dapples };
struct Coat {
  Tone hide, mane, cloth, feet;
  Marks marks = Marks::None;
};

// Facing left, as it waits for its rider: one foreleg is lifted. Drawn twice as large as the square, and halved.
void horse(Canvas& canvas, const Coat& coat) {
  Canvas c = canvas.placed({0.3f, 1.5f}, 0.485f);
  c.scaleOutlines(canvas.pixelsPerUnit() > 2 ? 1 : 1.5f);  // in a small picture thin lines would get lost
  struct Side {
    Tone hide, feet;
  };
  const Side far{lit(coat.hide, 0.62f), lit(coat.feet, 0.66f)};
  const Side near{coat.hide, coat.feet};
  auto hide = shaded(coat.hide, -52, 50);
  auto leg = [&](const std::vector<Vec2>& outline, const std::vector<Vec2>& foot, const Path& hoof, const Side& side) {
    c.draw(rounded(outline), shaded(side.hide, -10, 70), 1.7f);
    c.paint(rounded(foot), shaded(side.feet, 30, 70));
    c.draw(hoof, tone(0x2a1d18), 1.4f);
  };
  c.shadow({0, 55}, {52, 6}, 0.5f);

  // the legs on the other side
  leg({{22, 4}, {34, 8}, {31, 24}, {25, 33}, {26, 43}, {22, 51}, {15, 51}, {18, 42}, {17, 32}, {15, 18}},
      {{18, 41}, {25, 41}, {22, 51}, {15, 51}}, {{15, 50}, {22, 50}, {23, 56}, {12, 56}}, far);
  leg({{-27, 6},
       {-13, 8},
       {-20, 20},
       {-32, 27},
       {-38, 28},
       {-36, 34},
       {-31, 40},
       {-33, 46},
       {-38, 44},
       {-42, 34},
       {-45, 27},
       {-40, 20},
       {-31, 17}},
      {{-37, 35}, {-31, 39}, {-33, 46}, {-39, 44}}, {{-39, 42}, {-32, 45}, {-35, 52}, {-43, 49}}, far);

  // the tail, in locks
  c.draw(rounded({{40, -8}, {52, -9}, {60, 3}, {61, 22}, {57, 42}, {50, 48}, {51, 34}, {45, 41}, {45, 24}, {43, 6}}),
         shaded(coat.mane, -10, 60), 1.7f);
  for (float x : {0.f, 5.f}) {
    c.stroke(line({{46 + x * 0.6f, -3}, {50 + x, 10}, {49 + x, 32}}), tapered(1.6f, 0.4f, 0.3f).trembling(0.2f),
             paler(coat.mane, 0.25f));
  }

  // the legs on this side
  leg({{27, -2}, {45, -2}, {47, 12}, {40, 26}, {42, 36}, {39, 45}, {39, 51}, {31, 51}, {33, 42}, {32, 32}, {26, 22}},
      {{34, 41}, {41, 40}, {39, 51}, {31, 51}}, {{31, 50}, {39, 50}, {41, 56}, {28, 56}}, near);
  leg({{-24, 4}, {-6, 6}, {-10, 20}, {-12, 30}, {-11, 41}, {-12, 51}, {-19, 51}, {-19, 41}, {-20, 30}, {-23, 18}},
      {{-19, 40}, {-11.5f, 40}, {-12, 51}, {-19, 51}}, {{-19, 50}, {-12, 50}, {-10, 56}, {-22, 56}}, near);

  c.draw(rounded({{-35, -51}, {-25, -44}, {-15, -27}, {-5, -14},  {10, -10},  {24, -13},  {37, -12},  {46, -3},
                  {47, 10},   {40, 20},   {28, 19},   {12, 22},   {-6, 22},   {-20, 17},  {-29, 6},   {-31, -8},
                  {-33, -22}, {-39, -27}, {-48, -21}, {-56, -17}, {-61, -21}, {-59, -29}, {-51, -39}, {-44, -48}}),
         hide, 1.9f);
  if (coat.marks == Marks::Dapples) {
    for (int i = 0; i < 16; ++i) {
      Vec2 m{12 + 32 * chance(i, 3), -6 + 20 * chance(i, 9)};
      c.paint([=](Vec2 p) { return disc(p, m, 2.2f); }, paler(coat.hide, 0.3f), 2);
    }
  }
  c.stroke(line({{31, -4}, {27, 8}, {30, 17}}), tapered(1.8f, 0.2f, 0.5f).trembling(0.2f), lit(coat.hide, 0.5f));
  c.stroke(line({{-18, -8}, {-24, 4}, {-19, 15}}), tapered(1.8f, 0.2f, 0.5f).trembling(0.2f), lit(coat.hide, 0.5f));
  c.stroke(line({{-36, -40}, {-33, -31}, {-38, -26}}), tapered(1.6f, 0.3f, 0.6f).trembling(0.1f),
           lit(coat.hide, 0.55f));

  // head: ear, eye, nostril, mouth
  if (coat.marks == Marks::Blaze)
    c.paint(rounded({{-46, -45}, {-42, -42}, {-51, -31}, {-57, -27}, {-56, -31}}), tone(0xf8f0e0));
  c.draw(rounded({{-39, -48}, {-40, -60}, {-33, -54}, {-32, -46}}), hide, 1.5f);
  c.paint(Path::oval({-44.5f, -36.5f}, {2.4f, 2.1f}), ink::black);
  c.paint(Path::oval({-45.2f, -37.3f}, {0.8f, 0.8f}), tone(0xffffff));
  c.paint(Path::oval({-57.5f, -24.5f}, {1.4f, 1.8f}), ink::black);
  c.stroke(line({{-59, -20}, {-54, -21}, {-50, -23}}), tapered(1.3f, 0.6f, 0.3f), lit(coat.hide, 0.35f));

  // the mane falls over the neck
  c.draw(rounded({{-40, -51},
                  {-33, -56},
                  {-22, -48},
                  {-11, -30},
                  {0, -14},
                  {-6, -11},
                  {-9, -5},
                  {-13, -13},
                  {-18, -11},
                  {-19, -21},
                  {-25, -21},
                  {-25, -31},
                  {-31, -32},
                  {-30, -41},
                  {-37, -43},
                  {-43, -41}}),
         shaded(coat.mane, -56, 6), 1.6f);
  for (Vec2 m : {Vec2{-27, -45}, Vec2{-20, -34}, Vec2{-12, -23}})
    c.stroke(line({m, m + Vec2{1, 6}, m + Vec2{-1, 12}}), tapered(1.4f, 0.3f, 0.3f).trembling(0.2f),
             paler(coat.mane, 0.25f));

  // what it wears: cloth and saddle, straps with tassels
  c.draw(rounded({{-4, -13}, {8, -11}, {23, -13}, {26, 2}, {24, 13}, {10, 15}, {-4, 13}, {-7, 0}}),
         shaded(coat.cloth, -14, 22), 1.7f);
  c.stroke(line({{-4, 9}, {10, 11}, {23, 9}}), even(2.4f), brass);
  for (float x : {-2.f, 4.f, 10.f, 16.f, 22.f}) c.stroke(Path{{x, 14}, {x, 19}}, tapered(2.2f, 1, 0.5f), brass);
  c.draw(
      rounded({{-3, -12}, {-3, -20}, {2, -19}, {9, -15}, {18, -16}, {24, -20}, {25, -14}, {20, -5}, {10, -1}, {1, -5}}),
      shaded(leather, -22, 0), 1.7f);
  c.stroke(line({{-1, -18}, {3, -16}, {9, -13}, {18, -14}, {23, -17}}), even(1.6f), brass);
  c.stroke(line({{10, -4}, {9, 5}}), even(1.8f), dark);
  c.outline(Path::oval({9, 9}, {3.4f, 3.6f}), even(2), brass);
  for (auto& strap : {line({{-6, -3}, {-18, 1}, {-30, -3}}), line({{25, -5}, {36, -4}, {46, 3}})}) {
    c.stroke(strap, even(3.4f), dark);
    c.stroke(strap, even(2), silk);
  }
  for (Vec2 m : {Vec2{-26, 0}, Vec2{-14, 1}}) tassel(c, m, 9, silk);
  for (auto& strap : {line({{-52, -39}, {-47, -30}, {-48, -22}}), line({{-39, -51}, {-38, -40}, {-36, -27}}),
                      line({{-50, -29}, {-42, -32}, {-37, -37}})})
    c.stroke(strap, even(2), silk);
  c.stroke(line({{-48, -24}, {-30, -12}, {-8, -15}, {-2, -19}}), even(1.7f), leather);  // reins
  c.draw(Path::oval({-48, -24}, {2, 2}), brass, 0.8f);
}

void redSteed(Canvas& c) { horse(c, {tone(0xc2452a), tone(0x5a130c), tone(0xe0b04a), tone(0x7c2014)}); }
void blazedSteed(Canvas& c) {
  horse(c, {tone(0xa8764a), tone(0x3a2416), tone(0x2f7a5a), tone(0xefe4d0), Marks::Blaze});
}
void greySteed(Canvas& c) {
  horse(c, {tone(0x747c8c), tone(0x2c3038), tone(0x6f4d8c), tone(0x3c424e), Marks::Dapples});
}
void whiteSteed(Canvas& c) { horse(c, {tone(0xf0e8d8), tone(0xd2a040), ink::red, tone(0xd2a040)}); }
void blackSteed(Canvas& c) { horse(c, {tone(0x4a4244), tone(0x1a1414), tone(0x3c6e96), tone(0xe8e0d4)}); }

constexpr Thing kThings[] = {{"blueSword", blueSword},     {"heavenSword", heavenSword}, {"dragonSword", dragonSword},
                             {"woodenSword", woodenSword}, {"twinSwords", twinSwords},   {"starSabre", starSabre},
                             {"ringSabre", ringSabre},     {"snakeSpear", snakeSpear},   {"redSteed", redSteed},
                             {"blazedSteed", blazedSteed}, {"greySteed", greySteed},     {"whiteSteed", whiteSteed},
                             {"blackSteed", blackSteed}};

}  // namespace

std::span<const Thing> treasures() { return kThings; }

}  // namespace paint
