// Arms, signs of powers, nature: what things.h calls emblems.
#include "platform/scene/paint/things.h"

namespace paint {

namespace {

using namespace stuff;

void sword(Canvas& c) {  // blade, guard, grip and pommel
  c.draw({{22, -28}, {26, -20}, {-5, 13}, {-11, 7}}, shiny(steel, -28, 12), 1.8f);
  c.stroke(Path{{22, -23}, {-7, 9}}, even(1.3f), tone(0x6d7a80));
  c.stroke(Path{{-16, 1}, {0, 17}}, tapered(7, 0.8f, 0.8f), dark);
  c.stroke(Path{{-15, 2}, {-1, 16}}, tapered(4.2f, 0.8f, 0.8f), brass);
  c.stroke(Path{{-9, 10}, {-20, 21}}, even(6.5f), dark);
  c.stroke(Path{{-9, 10}, {-20, 21}}, even(4), leather);
  c.draw(Path::oval({-22, 23}, {3.6f, 3.6f}), brass, 1.4f);
  tassel(c, {-21, 24}, 6);
}

void sabre(Canvas& c) {  // blade, guard, grip
  c.draw(rounded({{-9, 10}, {4, -6}, {13, -25}, {25, -28}, {22, -8}, {-1, 16}}), shiny(steel, -28, 16), 1.8f);
  shine(c, {{20, -22}, {14, -6}, {1, 10}}, 2.2f);
  c.stroke(Path{{-15, 6}, {0, 20}}, tapered(6.5f, 0.8f, 0.8f), dark);
  c.stroke(Path{{-14, 7}, {-1, 19}}, tapered(3.8f, 0.8f, 0.8f), brass);
  c.stroke(Path{{-8, 13}, {-20, 25}}, even(6.5f), dark);
  c.stroke(Path{{-8, 13}, {-20, 25}}, even(4), silk);
}

void spear(Canvas& c) {  // shaft, red tassel, head
  c.stroke(Path{{-26, 27}, {15, -14}}, even(5), dark);
  c.stroke(Path{{-26, 27}, {15, -14}}, even(2.8f), timber);
  c.draw(rounded({{11, -17}, {17, -11}, {10, 2}, {3, 4}, {0, -3}}), shiny(silk, -18, 4), 1.3f);
  c.draw({{28, -28}, {24, -12}, {16, -13}, {14, -20}}, shiny(steel, -28, -10), 1.7f);
}

// A long handle with a broad curved blade.
void glaive(Canvas& c) {
  c.stroke(Path{{-27, 28}, {9, -8}}, even(5), dark);
  c.stroke(Path{{-27, 28}, {9, -8}}, even(2.8f), tone(0x8f2a1c));
  c.draw(rounded({{5, -9}, {2, -20}, {12, -29}, {28, -28}, {21, -21}, {21, -12}, {11, -3}}), shiny(steel, -29, -2),
         1.8f);
  shine(c, {{7, -17}, {13, -24}, {22, -26}}, 1.8f);
  c.stroke(Path{{4, -11}, {12, -3}}, even(4.4f), dark);
  c.stroke(Path{{4, -11}, {12, -3}}, even(2.6f), brass);
}

// A spear with a crescent at its side.
void halberd(Canvas& c) {
  c.stroke(Path{{-27, 28}, {14, -13}}, even(5), dark);
  c.stroke(Path{{-27, 28}, {14, -13}}, even(2.8f), timber);
  c.draw(rounded({{-8, -15}, {2, -16}, {14, -4}, {15, 7}, {9, 2}, {-2, -9}}), shiny(steel, -16, 7), 1.5f);
  c.draw({{28, -28}, {23, -11}, {15, -13}, {11, -22}}, shiny(steel, -28, -10), 1.7f);
  c.draw(rounded({{4, -3}, {8, 1}, {-1, 12}, {-8, 12}, {-5, 4}}), shiny(silk, -4, 12), 1.2f);
}

void bow(Canvas& c) {  // with its string, and an arrow across it
  c.stroke(line({{-22, -24}, {2, -22}, {15, -6}, {13, 9}, {22, 25}}), tapered(6.5f, 0.4f, 0.4f), dark);
  c.stroke(line({{-22, -24}, {2, -22}, {15, -6}, {13, 9}, {22, 25}}), tapered(4, 0.4f, 0.4f), tone(0x9a4e22));
  c.stroke(Path{{-22, -24}, {22, 25}}, even(1.3f), tone(0xf3e6cc));
  c.stroke(Path{{-22, 22}, {24, -22}}, even(2.4f), tone(0x4b2f1d));
  c.draw({{28, -26}, {25, -16}, {18, -22}}, steel, 1.3f);
  c.draw({{-28, 22}, {-20, 14}, {-15, 19}, {-22, 27}}, shiny(silk, 14, 28), 1.2f);
}

void shield(Canvas& c) {
  c.draw(rounded({{0, -28}, {21, -20}, {23, 2}, {0, 28}, {-23, 2}, {-21, -20}}), shiny(brass, -28, 28), 2.2f);
  c.draw(rounded({{0, -22}, {15, -15}, {17, 1}, {0, 20}, {-17, 1}, {-15, -15}}), shiny(tone(0x8f2a1c), -24, 22), 1.3f);
  c.draw(Path::oval({0, -3}, {7.5f, 7.5f}), shiny(brass, -12, 6), 1.4f);
}

void armour(Canvas& c) {  // shoulders, breastplate with its scales, belt
  for (float s : {-1.f, 1.f})
    c.draw(rounded({{s * 12, -22}, {s * 25, -16}, {s * 28, 0}, {s * 17, 1}}), shiny(tone(0x8f2a1c), -24, 2), 1.8f);
  c.draw(rounded(
             {{-12, -23}, {-6, -17}, {6, -17}, {12, -23}, {18, -8}, {15, 8}, {20, 26}, {-20, 26}, {-15, 8}, {-18, -8}}),
         shiny(tone(0x7d8a90), -24, 28), 2.1f);

  for (int r = 0; r < 5; ++r) {
    for (int i = 0; i < 5; ++i) {
      float y = -9 + float(r) * 7;
      float x = -12 + float(i) * 6;
      if (r != 2) c.stroke(Path::oval({x, y}, {3, 3.6f}, 0, 180), even(1.1f), tone(0x37424a));
    }
  }
  c.draw(Path::rectangle({-16, 3, 32, 5.5f}), shiny(brass, 2, 9), 1.3f);
}

void helmet(Canvas& c) {  // plume, steel with cheek guards, a band of brass
  c.draw(rounded({{-3, -22}, {-1, -31}, {10, -30}, {22, -18}, {13, -21}, {4, -19}}), shiny(silk, -31, -16), 1.4f);
  c.draw(rounded({{-20, 8},
                  {-18, -10},
                  {0, -20},
                  {18, -10},
                  {20, 8},
                  {22, 24},
                  {12, 22},
                  {11, 7},
                  {-11, 7},
                  {-12, 22},
                  {-22, 24}}),
         shiny(steel, -20, 26), 2.1f);
  c.draw({{-21, 1}, {21, 1}, {21, 8}, {-21, 8}}, shiny(brass, 0, 9), 1.4f);
  shine(c, {{-12, -3}, {-9, -11}, {-2, -15}}, 3);
}

void drum(Canvas& c) {  // barrel, skin, studs, stick
  c.draw(rounded({{-24, -9}, {24, -9}, {27, 4}, {22, 19}, {-22, 19}, {-27, 4}}), shiny(silk, -10, 22), 2.2f);
  c.draw(Path::oval({0, -10}, {25, 9}), shiny(tone(0xf0dfb8), -20, 8), 2);
  for (int i = -3; i <= 3; ++i) {
    c.paint([=](Vec2 p) { return disc(p, {float(i) * 7.4f, 3.5f - std::fabs(float(i)) * 1.2f}, 1.7f); },
            ink::lightGold);
  }
  c.stroke(Path{{-6, -14}, {20, -28}}, even(4), tone(0x6b4428));
  c.draw(Path::oval({-7, -13}, {4, 3.4f}), silk, 1.2f);
}

void banner(Canvas& c, Tone cloth) {
  c.stroke(Path{{-17, 29}, {-17, -28}}, even(4.6f), dark);
  c.stroke(Path{{-17, 29}, {-17, -28}}, even(2.4f), timber);
  c.draw(rounded({{-16, -24}, {-2, -21}, {12, -26}, {26, -21}, {20, -10}, {26, 2}, {11, 0}, {-2, 4}, {-16, 1}}),
         shiny(cloth, -26, 6), 2);
  c.draw(Path::oval({-17, -28}, {3, 3}), brass, 1.2f);
}

void redBanner(Canvas& c) { banner(c, silk); }
void blueBanner(Canvas& c) { banner(c, tone(0x2f6a9a)); }

void hammer(Canvas& c) {
  c.stroke(Path{{-21, 25}, {7, -8}}, even(7), dark);
  c.stroke(Path{{-21, 25}, {7, -8}}, even(4.4f), timber);
  c.draw({{-9, -17}, {4, -29}, {27, -6}, {16, 6}}, shiny(tone(0x8b979d), -30, 6), 2);
  c.paint(Path{{-9, -17}, {4, -29}, {9, -24}, {-4, -12}}, tone(0xffffff, 0.35f));
}

void mace(Canvas& c) {  // with eight spikes
  c.stroke(Path{{-23, 26}, {6, -5}}, even(7), dark);
  c.stroke(Path{{-23, 26}, {6, -5}}, even(4.4f), timber);
  for (int i = 0; i < 8; ++i) {
    float angle = float(i) * 0.785f;  // eighths of a turn
    Vec2 m{11, -12};
    Vec2 out{std::cos(angle), std::sin(angle)};
    Vec2 side{-out.y, out.x};
    c.draw({m + out * 20, m + out * 10 + side * 4, m + out * 10 - side * 4}, steel, 1.4f);
  }
  c.draw(Path::oval({11, -12}, {13, 13}), shiny(tone(0x7d8a90), -26, 2), 2);
  shine(c, {{4, -16}, {9, -21}, {15, -21}}, 2.6f);
}

void bracer(Canvas& c) {  // leather with two bands and a red stone
  c.draw(rounded({{-17, -26}, {17, -26}, {20, -4}, {13, 27}, {-13, 27}, {-20, -4}}), shiny(leather, -28, 28), 2.2f);
  for (float y : {-19.f, 16.f}) {
    float half = y < 0 ? 18.5f : 15;
    c.draw(Path::rectangle({-half, y, half * 2, 6}), shiny(brass, y, y + 6), 1.3f);
  }
  c.draw({{0, -9}, {8, 1}, {0, 11}, {-8, 1}}, shiny(silk, -10, 12), 1.4f);
}

void boots(Canvas& c) {  // leather, cuff, strap, sole
  c.draw(rounded({{-14, -28}, {8, -28}, {9, -4}, {12, 9}, {27, 14}, {28, 25}, {-14, 25}, {-16, 0}}),
         shiny(leather, -28, 26), 2.2f);
  c.draw(Path::rectangle({-15, -28, 24, 7}), shiny(silk, -28, -20), 1.4f);
  c.draw(Path::rectangle({-16, 4, 27, 5}), shiny(brass, 4, 9), 1.2f);
  c.stroke(line({{-14, 25}, {28, 25}}), even(4.5f), dark);
}

void mirror(Canvas& c) {  // of steel in a ring of brass, on crossed ribbons
  for (float s : {-1.f, 1.f}) {
    c.stroke(Path{{s * 27, -27}, {s * 12, -12}}, even(6), silk);
    c.stroke(Path{{s * 27, 27}, {s * 12, 12}}, even(6), silk);
  }
  coin(c, {0, 0}, 22, brass);
  c.draw(Path::oval({0, 0}, {14, 14}), shiny(steel, -14, 14), 1.4f);
  shine(c, {{-8, 2}, {-6, -7}, {3, -10}}, 2.6f);
}

void fire(Canvas& c) {
  c.draw(rounded({{0, -30}, {7, -13}, {17, -15}, {21, 8}, {12, 24}, {-12, 24}, {-21, 9}, {-13, -5}, {-9, -11}}),
         gradient(tone(0xf06a22), tone(0xc0220f), -28, 26), 2);
  c.paint(rounded({{1, -11}, {5, 1}, {12, 4}, {10, 18}, {0, 23}, {-11, 17}, {-9, 4}}),
          gradient(tone(0xffd45a), tone(0xf58a2a), -10, 22));
  c.paint(rounded({{0, 6}, {5, 14}, {0, 21}, {-5, 14}}), tone(0xfff6c8));
}

void drop(Canvas& c) {
  c.draw(rounded({{0, -29}, {10, -10}, {18, 7}, {11, 23}, {-11, 23}, {-18, 7}, {-10, -10}}),
         shiny(tone(0xc6281c), -28, 26), 2.2f);
  shine(c, {{-9, 5}, {-8, 13}, {-2, 18}}, 3.4f);
}

void crossedSwords(Canvas& c) {
  Canvas small = c.placed({0, 0}, 0.95f);
  sword(small);
  Canvas other = c.placed({0, 0}, -0.95f, 0.95f);
  sword(other);
}

void eye(Canvas& c) {  // white, iris, pupil, a light in it
  c.draw(rounded({{-28, 0}, {-12, -14}, {12, -14}, {28, 0}, {12, 13}, {-12, 13}}), tone(0xfbf2dc), 2.4f);
  c.draw(Path::oval({0, -1}, {11, 11}), shiny(tone(0x3c7a8c), -12, 12), 1.6f);
  c.paint([](Vec2 p) { return disc(p, {0, -1}, 5); }, ink::black);
  c.paint([](Vec2 p) { return disc(p, {-4, -5}, 2.6f); }, tone(0xffffff));
}

void hands(Canvas& c) {  // a helping hand
  c.draw(rounded(
             {{-27, 6}, {-13, -3}, {0, 0}, {12, -2}, {16, 3}, {8, 8}, {22, 2}, {28, 6}, {12, 19}, {-8, 20}, {-27, 19}}),
         shiny(tone(0xe9bf94), -4, 24), 2);
  c.draw(rounded({{-7, -26}, {0, -20}, {7, -26}, {14, -19}, {0, -3}, {-14, -19}}), shiny(silk, -28, -2), 1.8f);
}

void house(Canvas& c) {  // walls, door, roof, ridge
  c.draw(Path::rectangle({-18, -2, 36, 26}), shiny(tone(0xead9b2), -4, 40), 2);
  c.draw(Path::rectangle({-6, 7, 12, 17}), tone(0x4a2818), 1.4f);
  c.draw(rounded({{-30, 1}, {-18, -7}, {-10, -22}, {10, -22}, {18, -7}, {30, 1}, {15, 3}, {-15, 3}}),
         shiny(tone(0x52606a), -24, 4), 2.1f);
  c.draw(Path::rectangle({-13, -25, 26, 4}), brass, 1.2f);
}

void person(Canvas& c) {  // robe, face, hair with its knot, eyes, mouth
  c.draw(rounded({{-24, 27}, {-20, 7}, {-8, 1}, {8, 1}, {20, 7}, {24, 27}}), shiny(ink::azure, 0, 28), 2.1f);
  c.draw(Path::oval({0, -10}, {11, 12.5f}), shiny(tone(0xe9bf94), -24, 12), 2);
  c.draw(rounded({{-12, -12}, {-8, -22}, {0, -24}, {8, -22}, {12, -12}, {0, -16}}), ink::black, 1);
  c.draw(Path::oval({0, -26}, {5, 4.5f}), ink::black, 1);
  for (float s : {-4.5f, 4.5f}) c.paint([=](Vec2 p) { return oval(p, {s, -9}, {1.6f, 2.2f}); }, ink::black);
  c.stroke(line({{-3, -3}, {0, -2}, {3, -3}}), tapered(1.3f, 0.6f, 0.6f), tone(0x8a3a2a));
}

void lightning(Canvas& c) {
  c.draw({{6, -29}, {-17, 4}, {-3, 4}, {-8, 29}, {18, -7}, {3, -7}, {13, -29}},
         gradient(tone(0xfff2a8), tone(0xf0982a), -28, 28), 2.2f);
}

void heart(Canvas& c) {
  c.draw(rounded({{0, -13}, {12, -24}, {26, -14}, {21, 5}, {0, 26}, {-21, 5}, {-26, -14}, {-12, -24}}),
         shiny(tone(0xd2382a), -24, 28), 2.2f);
  shine(c, {{-18, -4}, {-18, -12}, {-12, -16}}, 4);
}

void leaf(Canvas& c, Tone colour) {
  c.draw(rounded({{23, -26}, {19, 4}, {0, 20}, {-18, 18}, {-19, 0}, {-4, -18}}), shiny(colour, -26, 24), 2);
  c.stroke(line({{19, -21}, {-4, 4}, {-26, 27}}), tapered(2.4f, 0.4f, 1).trembling(0.2f), lit(colour, 0.4f));
}

void greenLeaf(Canvas& c) { leaf(c, tone(0x6aa544)); }
void redLeaf(Canvas& c) { leaf(c, tone(0xd9702a)); }

void blossom(Canvas& c) {
  for (int i = 0; i < 5; ++i) {
    float angle = float(i) * 1.2566f - 1.57f;  // fifths of a turn, from the top
    c.draw(Path::oval({std::cos(angle) * 14, std::sin(angle) * 14}, {11.5f, 11.5f}), shiny(tone(0xf0a0a8), -26, 26),
           1.5f, tone(0x7a2a38));
  }
  c.paint([](Vec2 p) { return disc(p, {}, 12); }, tone(0xfbd0d0));
  for (int i = 0; i < 8; ++i) {
    c.paint([=](Vec2 p) { return disc(p, {std::cos(float(i) * 0.785f) * 8, std::sin(float(i) * 0.785f) * 8}, 1.8f); },
            tone(0xd98a1e));
  }
}

void snow(Canvas& c) {
  for (int i = 0; i < 6; ++i) {
    float angle = float(i) * float(M_PI) / 3;
    Vec2 out{std::cos(angle), std::sin(angle)};
    Vec2 across{-out.y, out.x};
    for (auto [width, colour] : {std::pair{6.5f, tone(0x1c3a52)}, {3.6f, tone(0xeaf6fb)}}) {
      c.stroke(Path{{}, out * 27}, even(width), colour);
      for (float s : {-1.f, 1.f}) c.stroke(Path{out * 14, out * 22 + across * (8 * s)}, even(width), colour);
    }
  }
}

void sun(Canvas& c) {
  for (int i = 0; i < 12; ++i) {
    float angle = float(i) * 0.5236f;  // twelfths of a turn
    Vec2 out{std::cos(angle), std::sin(angle)};
    Vec2 across{-out.y, out.x};
    c.draw({out * 16 + across * 4, out * 29, out * 16 - across * 4}, tone(0xf0982a), 1.3f);
  }
  c.draw(Path::oval({}, {17, 17}), gradient(tone(0xffe58a), tone(0xf08a22), -17, 17), 2);
}

void skull(Canvas& c) {  // with its eyes, nose and teeth
  c.draw(rounded({{0, -27}, {19, -19}, {22, 0}, {13, 10}, {11, 23}, {-11, 23}, {-13, 10}, {-22, 0}, {-19, -19}}),
         gradient(tone(0xf6efe0), tone(0xa99f8c), -27, 26), 2.1f);
  for (float s : {-1.f, 1.f}) c.paint([=](Vec2 p) { return oval(p, {s * 9, 0}, {6, 6.5f}); }, ink::black);
  c.paint(Path{{0, 6}, {3.5f, 12}, {-3.5f, 12}}, ink::black);
  for (float x : {-5.f, 0.f, 5.f}) c.stroke(Path{{x, 16}, {x, 22}}, even(1.4f), ink::black);
}

void wheel(Canvas& c) {
  c.outline(Path::oval({}, {22, 22}), even(11), dark);
  c.outline(Path::oval({}, {22, 22}), even(7), timber);
  for (int i = 0; i < 8; ++i) {
    Vec2 out{std::cos(float(i) * 0.785f), std::sin(float(i) * 0.785f)};
    c.stroke(Path{out * 5, out * 19}, even(4.4f), dark);
    c.stroke(Path{out * 5, out * 19}, even(2.2f), timber);
  }
  c.draw(Path::oval({}, {7, 7}), shiny(brass, -7, 7), 1.6f);
}

template <uint32_t Hide, uint32_t Mane, bool HasBlaze = false>
void horseHead(Canvas& c) {  // head, mane, blaze, eye, bridle
  Tone hide = tone(Hide);
  c.draw(rounded({{6, -27},
                  {14, -12},
                  {22, 8},
                  {24, 28},
                  {-2, 28},
                  {-3, 12},
                  {-12, 8},
                  {-24, 12},
                  {-28, 4},
                  {-16, -10},
                  {-7, -20}}),
         shiny(hide, -27, 28), 2.2f);

  c.draw(rounded({{4, -29}, {14, -24}, {24, -6}, {28, 22}, {20, 10}, {13, -8}, {5, -18}}), tone(Mane), 1.4f);
  if (HasBlaze) c.stroke(line({{1, -18}, {-9, -11}, {-17, -3}}), tapered(4, 1, 0.5f), tone(0xf6ecd8));
  c.paint([](Vec2 p) { return oval(p, {-8, -7}, {2.6f, 2.2f}); }, ink::black);
  c.stroke(line({{-24, 7}, {-13, 3}, {-2, 7}, {-1, -18}}), even(2.2f), silk);
}

constexpr Thing kThings[] = {{"sword", sword},
                             {"sabre", sabre},
                             {"spear", spear},
                             {"bow", bow},
                             {"shield", shield},
                             {"armour", armour},
                             {"helmet", helmet},
                             {"drum", drum},
                             {"banner", redBanner},
                             {"blueBanner", blueBanner},
                             {"hammer", hammer},
                             {"mace", mace},
                             {"bracer", bracer},
                             {"boots", boots},
                             {"mirror", mirror},
                             {"fire", fire},
                             {"drop", drop},
                             {"swords", crossedSwords},
                             {"eye", eye},
                             {"hands", hands},
                             {"house", house},
                             {"person", person},
                             {"lightning", lightning},
                             {"heart", heart},
                             {"leaf", greenLeaf},
                             {"redLeaf", redLeaf},
                             {"blossom", blossom},
                             {"snow", snow},
                             {"sun", sun},
                             {"skull", skull},
                             {"wheel", wheel},
                             {"horse", horseHead<0x8a5230, 0x2a1810>},
                             {"redHorse", horseHead<0xb5381f, 0x5a130c>},
                             {"blazedHorse", horseHead<0x9a6a3e, 0x3a2416, true>},
                             {"greyHorse", horseHead<0x6f7684, 0x2c3038>},
                             {"whiteHorse", horseHead<0xe6dcc8, 0xc99a3a>},
                             {"blackHorse", horseHead<0x38302e, 0x120e0e, true>},
                             {"glaive", glaive},
                             {"halberd", halberd}};

}  // namespace

std::span<const Thing> emblems() { return kThings; }

}  // namespace paint
