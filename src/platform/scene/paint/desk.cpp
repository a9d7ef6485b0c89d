// What lies on an official's desk: seals and tallies, ink and paper, cards and what pigeons bring.
#include "platform/scene/paint/things.h"

namespace paint {

namespace {

using namespace stuff;

constexpr Tone kBronze = tone(0xb98a3e);

void generalSeal(Canvas& c) {  // of gold, with a tortoise to hold it by, on a purple ribbon
  c.stroke(line({{-9, -12}, {-25, -7}, {-22, 8}, {-28, 22}}), tapered(6.4f, 1, 0.8f), dark);
  c.stroke(line({{-9, -12}, {-25, -7}, {-22, 8}, {-28, 22}}), tapered(4, 1, 0.8f), tone(0x8a4fa0));

  // the block, inked at its foot
  c.draw({{-14, 3}, {14, 3}, {23, 9}, {-19, 9}}, shiny(tone(0xf5cf72), 0, 14), 1.8f);
  c.draw(Path::rectangle({-19, 9, 42, 16}), shiny(tone(0xe0a336), 6, 30), 2.2f);
  c.paint(Path::rectangle({-18, 21, 40, 3.6f}), silk);

  // the tortoise: feet, head, shell with its seams
  for (float x : {-9.f, 11.f}) c.draw(Path::oval({x, 2}, {4, 3.6f}), shiny(kBronze, -2, 6), 1.5f);
  c.draw(rounded({{12, -5}, {18, -13}, {26, -13}, {27, -6}, {19, -1}}), shiny(kBronze, -14, 1), 1.7f);
  c.paint(Path::oval({23, -10}, {1.3f, 1.5f}), dark);
  c.draw(rounded({{-15, 1}, {-13, -13}, {0, -22}, {13, -13}, {16, 1}}), shiny(tone(0xf0b84a), -22, 6), 2.1f);
  c.outline(rounded({{-5, -13}, {1, -16}, {7, -12}, {6, -5}, {-5, -5}}), even(1.4f), tone(0x7d5312));
  for (auto& seam :
       {Path{{-5, -13}, {-11, -14}}, Path{{7, -12}, {12, -14}}, Path{{6, -5}, {10, 0}}, Path{{-5, -5}, {-8, 0}}})
    c.stroke(seam, even(1.4f), tone(0x7d5312));
}

// A stick of ink, with gold on it; lengthwise along the diagonal.
void inkStick(Canvas& c) {
  c.draw({{-25, 14}, {13, -27}, {25, -16}, {-13, 25}}, shiny(tone(0x3c3a44), -28, 26), 2.2f);
  c.draw({{-25, 14}, {-13, 25}, {-14, 29}, {-27, 18}}, tone(0x17151a), 1.6f);
  c.outline(Path{{-19, 14}, {13, -21}, {19, -15}, {-13, 19}}, even(1.1f), brass);
  c.draw(Path::oval({10, -13}, {4, 4}), shiny(silk, -18, -8), 1);
  for (int i = 0; i < 3; ++i) {  // three signs in gold
    Vec2 m{2 - 8 * float(i), -4 + 8.6f * float(i)};
    Vec2 along{2.6f, -2.8f};
    Vec2 over{2.6f, 2.4f};
    c.stroke(Path{m - along, m + along}, even(1.5f), ink::lightGold);
    c.stroke(Path{m - over, m + over}, even(1.5f), ink::lightGold);
  }
  shine(c, {{-20, 11}, {-4, -6}, {11, -22}}, 2);
}

void study(Canvas& c) {  // brush, ink, stone and paper
  c.draw({{-28, -6}, {-8, -26}, {22, -18}, {4, 4}}, shiny(page, -40, 30), 1.8f);
  for (float i : {0.f, 1.f, 2.f})
    c.stroke(line({{-15 + i * 9, -15 + i * 2}, {-22 + i * 9, -7 + i * 2}}), tapered(2, 0.8f, 0.5f).trembling(0.4f),
             writing);
  c.draw(rounded({{-22, 5}, {18, 5}, {24, 15}, {18, 26}, {-22, 26}, {-27, 15}}), shiny(tone(0x5a5a66), 2, 30), 2.1f);
  c.draw(Path::oval({-6, 15}, {13, 7}), tone(0x17151c), 1.3f);
  shine(c, {{-14, 12}, {-6, 10}, {1, 12}}, 1.8f);
  c.draw({{13, 4}, {20, 6}, {17, 22}, {10, 20}}, shiny(tone(0x2c2a32), 2, 24), 1.5f);
  c.stroke(Path{{28, -27}, {5, 2}}, even(5.6f), dark);
  c.stroke(Path{{28, -27}, {5, 2}}, even(3.4f), tone(0xc98a3a));
  c.draw(rounded({{8, -2}, {5, 7}, {-3, 13}, {-1, 4}, {3, -4}}), tone(0x2a211d), 1.2f);
}

void nameCard(Canvas& c) {  // who it is: a face and some lines
  c.draw(Path::rectangle({-27, -19, 54, 39}), shiny(silk, -20, 36), 2.2f);
  c.draw(Path::rectangle({-23, -15, 46, 31}), shiny(page, -30, 60), 1.2f);
  c.draw(rounded({{-19, 13}, {-17, 4}, {-10, 1}, {-3, 4}, {-1, 13}}), shiny(ink::azure, 0, 14), 1.3f);
  c.draw(Path::oval({-10, -4}, {5, 5.6f}), shiny(tone(0xe9bf94), -10, 6), 1.3f);
  c.draw(rounded({{-15.5f, -5}, {-13, -10}, {-10, -13}, {-7, -10}, {-4.5f, -5}, {-10, -8}}), ink::black, 0.6f);
  for (float y : {-9.f, -2.f, 5.f})
    c.stroke(line({{4, y}, {y > 0 ? 13.f : 19.f, y}}), tapered(2.6f, 0.8f, 0.5f).trembling(0.4f), writing);
  c.draw(Path::rectangle({13, 7, 7, 7}), silk, 0.8f);
}

void redPaper(Canvas& c) {  // flecked with gold, its corners curling
  c.draw({{-20, -25}, {21, -25}, {21, 19}, {14, 26}, {-20, 26}}, shiny(tone(0xd8341f), -40, 44), 2.2f);
  c.draw(rounded({{14, 26}, {13, 17}, {21, 19}}), shiny(tone(0xf08a6a), 14, 30), 1.4f);
  for (int i = 0; i < 26; ++i) {
    Vec2 m{-17 + 34 * chance(i, 5), -22 + 40 * chance(i, 11)};
    float size = 0.9f + 1.5f * chance(i, 2);
    c.paint(Path{m + Vec2{-size, 0}, m + Vec2{0, -size}, m + Vec2{size, 0.4f}, m + Vec2{0.3f, size}}, tone(0xffd766));
  }
}

void tornPage(Canvas& c) {
  c.draw({{-19, -26},
          {18, -26},
          {20, -11},
          {15, -5},
          {20, 3},
          {13, 11},
          {16, 18},
          {7, 16},
          {1, 25},
          {-5, 19},
          {-13, 26},
          {-19, 21}},
         shiny(tone(0xe6cf9c), -40, 50), 2);
  for (int i = 0; i < 4; ++i) {
    c.stroke(line({{11 - float(i) * 8, -20}, {11 - float(i) * 8, i ? 13.f : -7.f}}),
             tapered(2.4f, 0.8f, 0.4f).trembling(0.7f), writing);
  }
}

void bambooSlips(Canvas& c) {  // half rolled up
  for (int i = 0; i < 6; ++i) {
    float x = -8 + 6 * float(i);
    c.draw(Path::rectangle({x, -20, 6, 40}), shiny(tone(0xd9b46a), -26, 34), 1.3f);
    c.stroke(line({{x + 3, -13}, {x + 3, i % 2 ? 6.f : 12.f}}), tapered(1.7f, 0.8f, 0.4f).trembling(0.7f), writing);
  }
  c.draw(Path::rectangle({-26, -22, 18, 44}), shiny(tone(0xc69a4c), -28, 36), 2);
  for (float x : {-20.f, -14.f}) c.stroke(Path{{x, -21}, {x, 21}}, even(1.1f), tone(0x7a5420));
  for (float y : {-11.f, 10.f}) c.stroke(Path{{-26, y}, {28, y}}, even(2.6f), cord);
  tassel(c, {-17, 10}, 17);
}

// A crouching tiger in two halves. Whoever holds both commands the army.
Path tiger() {
  return rounded({{-27, -6}, {-24, -15}, {-16, -18}, {-8, -13}, {4, -12},  {16, -13}, {22, -8}, {25, -17},
                  {20, -23}, {25, -26},  {30, -19},  {28, -4},  {25, 6},   {27, 17},  {14, 18}, {12, 10},
                  {-2, 10},  {-4, 18},   {-21, 18},  {-20, 13}, {-13, 10}, {-17, 3},  {-25, 1}});
}

// Its ear, eye and mouth, and the stripes left of `until`.
void tigerMarks(Canvas& c, float until) {
  const Tone gold = tone(0xffdf8c);
  const Tone deep = tone(0x5a3a10);
  const Path stripes[] = {line({{-8, -11}, {-5, -5}, {-8, 1}}), line({{0, -11}, {3, -4}, {0, 3}}),
                          line({{8, -11}, {11, -4}, {8, 3}}), line({{16, -11}, {18, -3}, {15, 4}}),
                          line({{22, -4}, {21, 3}, {22, 9}})};
  for (const Path& stripe : stripes)
    if (stripe.points().front().x < until) c.stroke(stripe, tapered(2.6f, 0.4f, 0.4f), gold);
  c.draw(Path::oval({-15, -18}, {3, 3}), shiny(kBronze, -21, -15), 1.3f);
  c.paint(Path::oval({-20, -9}, {1.9f, 1.7f}), deep);
  c.stroke(line({{-26, -4}, {-22, -1}, {-16, -3}}), tapered(1.5f, 0.6f, 0.4f), deep);
}

void tigerTally(Canvas& c) {
  c.draw(tiger(), shiny(tone(0xc9973e), -28, 24), 2.2f);
  tigerMarks(c, 30);
  c.stroke(line({{1, -12}, {0, -2}, {1, 10}}), even(1.2f), dark);
}

void halfTally(Canvas& c) {  // the front one, broken off
  Canvas in = c.placed({8, 1}, 1.1f);
  in.draw({{-27, -6},
           {-24, -15},
           {-16, -18},
           {-8, -13},
           {4, -12},
           {14, -13},
           {10, -8},
           {15, -4},
           {9, 0},
           {14, 5},
           {8, 10},
           {-2, 10},
           {-4, 18},
           {-21, 18},
           {-20, 13},
           {-13, 10},
           {-17, 3},
           {-25, 1}},
          shiny(tone(0xab8a44), -22, 24), 2.2f);
  tigerMarks(in, 5);
}

void dove(Canvas& c) {  // with a letter
  const Tone white = tone(0xf4f1ea);
  const Tone shade = tone(0x9fb0bc);
  // tail, the wing behind, body, the wing in front with its feathers, beak, eye
  c.draw(rounded({{12, 6}, {29, 4}, {30, 12}, {22, 17}, {10, 14}}), shiny(white, 0, 26), 1.7f);
  c.draw(rounded({{2, -3}, {10, -20}, {25, -29}, {26, -16}, {18, 0}, {8, 6}}), shiny(shade, -34, 10), 1.8f);
  c.draw(rounded({{-22, -7}, {-17, -14}, {-9, -12}, {-3, -4}, {10, 1}, {18, 9}, {6, 17}, {-8, 15}, {-16, 5}}),
         shiny(white, -16, 32), 2);
  c.draw(rounded({{-5, 0}, {-8, -18}, {-3, -29}, {8, -19}, {14, -4}, {10, 7}, {1, 8}}), shiny(white, -34, 22), 1.9f);
  for (float x : {0.f, 5.f})
    c.stroke(line({{x - 2, -18 + x}, {x + 2, -8}, {x + 4, 3}}), tapered(1.3f, 0.4f, 0.6f), shade);
  c.draw({{-21, -8}, {-28, -4}, {-19, -3}}, brass, 1.2f);
  c.paint(Path::oval({-16, -8}, {1.6f, 1.7f}), ink::black);
  c.draw({{-9, 17}, {8, 14}, {10, 24}, {-7, 27}}, shiny(page, 0, 44), 1.5f);
  c.stroke(Path{{-1, 15}, {1, 26}}, even(3), silk);
}

constexpr Thing kThings[] = {{"generalSeal", generalSeal},
                             {"inkStick", inkStick},
                             {"study", study},
                             {"nameCard", nameCard},
                             {"redPaper", redPaper},
                             {"tornPage", tornPage},
                             {"bambooSlips", bambooSlips},
                             {"tigerTally", tigerTally},
                             {"halfTally", halfTally},
                             {"dove", dove}};

}  // namespace

std::span<const Thing> desk() { return kThings; }

}  // namespace paint
