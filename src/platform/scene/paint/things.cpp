// Goods, treasures and signs, each drawn about (0, 0) in a square that reaches from -30 to 30.
#include "platform/scene/paint/look.h"

namespace paint {

namespace {

constexpr Tone steel = tone(0xc3ced2), leather = tone(0x7a4a2c), timber = tone(0xa5713e), brass = tone(0xd9a441),
               silk = tone(0xb8321f), jade = tone(0x63b08c), cord = tone(0x8f1f16);

auto shaded(Tone base, float top = -26, float bottom = 26) {
  return fall(paler(base, 0.35f), lit(base, 0.58f), top, bottom);
}
Path line(std::initializer_list<Vec2> points) { return Path::curve(points, false); }
Path round(std::initializer_list<Vec2> points) { return Path::curve(points); }
Path corners(const Rect& r) { return Path::rectangle(r); }
void shine(Canvas& c, std::initializer_list<Vec2> points, float width = 2.4f) {
  c.stroke(line(points), {width, 0.2f, 0.2f, 0.2f}, tone(0xffffff, 0.6f));
}
void coin(Canvas& c, Vec2 m, float r, Tone metal = brass) {
  c.paint([=](Vec2 p) { return disc(p, m, r); }, tone(0x2a1608));
  c.paint([=](Vec2 p) { return disc(p, m, r - 1.5f); }, fall(paler(metal, 0.5f), lit(metal, 0.65f), m.y - r, m.y + r));
  c.paint([=](Vec2 p) { return disc(p, m, r * 0.72f); },
          fall(lit(metal, 0.72f), paler(metal, 0.15f), m.y - r, m.y + r));
  c.paint([=](Vec2 p) { return box(p, m, {r * 0.25f, r * 0.25f}); }, tone(0x2a1608));
}
void tassel(Canvas& c, Vec2 at, float length, Tone colour = silk) {
  c.stroke(line({at, {at.x + 1, at.y + length * 0.4f}}), {2, 1, 1, 0}, lit(colour, 0.6f));
  c.draw(round({{at.x - 3, at.y + length * 0.4f},
                {at.x + 4, at.y + length * 0.4f},
                {at.x + 5, at.y + length},
                {at.x - 3, at.y + length}}),
         shaded(colour, at.y, at.y + length), 1.2f);
}

void ingot(Canvas& c, Tone metal) {
  c.draw(
      round({{-29, -8}, {-21, -11}, {-13, -3}, {13, -3}, {21, -11}, {29, -8}, {26, 8}, {16, 20}, {-16, 20}, {-26, 8}}),
      shaded(metal, -14, 22), 2.2f);
  c.draw(round({{-19, -3}, {-12, -14}, {0, -18}, {12, -14}, {19, -3}, {0, 5}}), shaded(paler(metal, 0.25f), -18, 8),
         1.8f);
  shine(c, {{-21, 4}, {-15, 13}, {-4, 16}}, 3);
  shine(c, {{-9, -9}, {-3, -14}, {4, -14}}, 3);
}
void gold(Canvas& c) { ingot(c, tone(0xe8ae38)); }
void silver(Canvas& c) { ingot(c, tone(0xb7c4cb)); }
void coins(Canvas& c) { coin(c, {-9, 10}, 16), coin(c, {11, 9}, 16), coin(c, {1, -8}, 17); }
void wood(Canvas& c) {
  for (Vec2 m : {Vec2{-2, 13}, Vec2{-6, -1}, Vec2{2, -14}}) {
    c.draw(round({{m.x - 20, m.y - 7}, {m.x + 18, m.y - 7}, {m.x + 21, m.y}, {m.x + 18, m.y + 7}, {m.x - 20, m.y + 7}}),
           shaded(timber, m.y - 9, m.y + 9), 1.8f);
    for (float y : {-3.f, 2.f})
      c.stroke(line({{m.x - 10, m.y + y}, {m.x + 4, m.y + y + 1}, {m.x + 16, m.y + y}}), {1, 0.3f, 0.3f, 0.4f},
               tone(0x5a3418));
    c.draw(Path::oval({m.x - 20, m.y}, {5.5f, 7}), tone(0xe7c48a), 1.5f);
    c.stroke(Path::oval({m.x - 20, m.y}, {2.4f, 3.4f}), {1.1f, 1, 1, 0.3f}, tone(0x9a6a36), true);
  }
}
void iron(Canvas& c) {
  for (Vec2 m : {Vec2{-12, 12}, Vec2{13, 12}, Vec2{0, -5}}) {
    c.draw({{m.x - 9, m.y - 7}, {m.x + 9, m.y - 7}, {m.x + 15, m.y + 8}, {m.x - 15, m.y + 8}},
           shaded(tone(0x76858e), m.y - 8, m.y + 10), 1.8f);
    c.paint(Path{{m.x - 9, m.y - 7}, {m.x + 9, m.y - 7}, {m.x + 7, m.y - 2}, {m.x - 8, m.y - 2}},
            tone(0xd5e0e4, 0.65f));
  }
}
void stone(Canvas& c) {
  c.draw({{-27, 10}, {-18, -8}, {-4, -19}, {14, -15}, {27, 2}, {25, 17}, {6, 22}, {-18, 20}},
         shaded(tone(0xa39a8c), -20, 24), 2.2f);
  c.paint(Path{{-18, -8}, {-4, -19}, {14, -15}, {4, -4}, {-8, -1}}, tone(0xece4d4, 0.5f));
  for (auto& crack : {Path{{-8, -1}, {-12, 19}}, Path{{4, -4}, {9, 21}}, Path{{-8, -1}, {4, -4}, {26, 3}}})
    c.stroke(crack, {1.5f, 0.7f, 0.3f, 0.5f}, tone(0x4a4238));
}
void grain(Canvas& c) {  // a sheaf
  for (int i = -3; i <= 3; ++i) {
    float x = float(i) * 7;
    c.stroke(line({{float(i) * 3, 26}, {float(i) * 1.5f, 8}, {x, -14}}), {2.2f, 0.7f, 0.7f, 0}, tone(0xa87a22));
    for (int k = 0; k < 4; ++k)
      for (float side : {-1.f, 1.f}) {
        Vec2 m{x * (0.86f + 0.05f * float(k)) + side * 2.6f, -6 - float(k) * 5.2f};
        c.draw(Path::oval(m, {2.5f, 3.9f}), shaded(tone(0xeebc45), m.y - 4, m.y + 4), 0.8f, tone(0x6b430c));
      }
  }
  c.draw(round({{-12, 5}, {0, 8}, {12, 5}, {11, 11}, {0, 14}, {-11, 11}}), shaded(silk, 4, 14), 1.4f);
}
void chestBody(Canvas& c) {
  c.draw({{-25, 2}, {25, 2}, {23, 23}, {-23, 23}}, shaded(tone(0x8c4a26), 0, 24), 2.2f);
  for (float x : {-17.f, 17.f}) c.draw(corners({x - 3, 2, 6, 21}), shaded(brass, 0, 24), 1.2f);
}
void chest(Canvas& c) {
  chestBody(c);
  c.draw(round({{-26, 3}, {-24, -12}, {-12, -19}, {12, -19}, {24, -12}, {26, 3}}), shaded(tone(0xa55a2e), -20, 4),
         2.2f);
  for (float x : {-17.f, 17.f})
    c.draw({{x - 3, -14}, {x + 3, -16}, {x + 3, 2}, {x - 3, 2}}, shaded(brass, -18, 4), 1.2f);
  c.draw(Path::oval({0, 4}, {6.5f, 7}), shaded(brass, -3, 11), 1.6f);
  c.paint([](Vec2 p) { return std::min(disc(p, {0, 2.5f}, 1.8f), box(p, {0, 6}, {0.9f, 3})); }, ink::black);
}
void openChest(Canvas& c) {
  c.draw(round({{-26, -2}, {-28, -20}, {-14, -27}, {14, -27}, {28, -20}, {26, -2}}), shaded(tone(0x5e2f18), -28, 0),
         2.2f);
  c.paint([](Vec2 p) { return oval(p, {0, -2}, {27, 15}); }, tone(0xffe08a, 0.85f), 16);
  for (Vec2 m : {Vec2{-14, 0}, Vec2{13, 0}, Vec2{-1, -5}}) coin(c, m, 8.5f);
  chestBody(c);
}
void bag(Canvas& c) {
  c.draw(round({{-8, -14}, {8, -14}, {22, 4}, {23, 20}, {0, 26}, {-23, 20}, {-22, 4}}), shaded(tone(0xb9763a), -16, 26),
         2.2f);
  c.draw({{-12, -26}, {-5, -22}, {0, -27}, {5, -22}, {12, -26}, {8, -13}, {-8, -13}}, shaded(tone(0xd09550), -28, -12),
         1.8f);
  c.stroke(line({{-10, -13}, {0, -11}, {10, -13}}), {4, 1, 1, 0.2f}, silk);
  tassel(c, {5, -12}, 17);
  shine(c, {{-15, 4}, {-17, 13}, {-12, 20}}, 3.2f);
}
void gift(Canvas& c) {
  c.draw(corners({-22, -8, 44, 32}), shaded(silk, -10, 26), 2.2f);
  c.draw(corners({-26, -16, 52, 11}), shaded(paler(silk, 0.1f), -18, -4), 2);
  c.draw(corners({-5, -16, 10, 40}), shaded(brass, -16, 26), 1.4f);
  for (float s : {-1.f, 1.f})
    c.draw(round({{0, -16}, {s * 6, -28}, {s * 19, -27}, {s * 15, -17}}), shaded(tone(0xf2c04c), -28, -15), 1.6f);
}
void redPacket(Canvas& c) {
  c.draw(corners({-19, -27, 38, 54}), shaded(tone(0xd23a24), -28, 28), 2.2f);
  c.draw(Path::curve({{-19, -27}, {19, -27}, {19, -15}, {0, -2}, {-19, -15}}), shaded(tone(0xb52a18), -28, 0), 1.5f);
  coin(c, {0, -4}, 9);
}
void scrollThing(Canvas& c) {
  c.draw({{-19, -15}, {19, -15}, {19, 15}, {-19, 15}}, shaded(tone(0xefdcb0), -16, 40), 1.8f);
  for (int i = 0; i < 4; ++i)
    c.stroke(line({{-11 + float(i) * 7.4f, -9}, {-11 + float(i) * 7.4f, 8 - float(i % 2) * 5}}), {2, 0.8f, 0.4f, 0.6f},
             tone(0x4a3526));
  for (float x : {-21.f, 21.f}) {
    c.draw(corners({x - 4.5f, -18, 9, 36}), shaded(silk, -20, 20), 1.8f);
    for (float y : {-21.f, 21.f}) c.draw(corners({x - 2.5f, y - 4, 5, 8}), shaded(brass, y - 4, y + 5), 1.2f);
  }
}
void book(Canvas& c) {
  c.draw({{-17, -25}, {21, -25}, {21, 27}, {-17, 27}}, shaded(tone(0xe9d8ae), -26, 28), 1.6f);
  c.draw({{-21, -28}, {17, -28}, {17, 24}, {-21, 24}}, shaded(tone(0x2f5d78), -30, 26), 2);
  c.draw(corners({-5, -23, 13, 30}), tone(0xf3e6c2), 1.2f);
  for (int i = 0; i < 4; ++i)
    c.stroke(line({{-20, -19 + float(i) * 12}, {-13, -19 + float(i) * 12}}), {1.5f, 1, 1, 0}, tone(0xf3e6c2));
  c.stroke(line({{-13, -27}, {-13, 23}}), {1.3f, 1, 1, 0}, tone(0xf3e6c2));
  c.write("兵", {1.5f, -15}, {11, ink::black, ink::black});
  c.write("法", {1.5f, -2}, {11, ink::black, ink::black});
}
void letter(Canvas& c) {
  c.draw(corners({-26, -17, 52, 35}), shaded(tone(0xf0e0bb), -18, 36), 2);
  c.stroke(line({{-25, -16}, {0, 5}, {25, -16}}), {1.8f, 1, 1, 0.3f}, tone(0x7a5c34));
  c.draw(Path::oval({0, 4}, {7.5f, 7.5f}), shaded(silk, -4, 12), 1.5f);
}
void sealStone(Canvas& c) {
  c.draw({{-16, 4}, {16, 4}, {18, 24}, {-18, 24}}, shaded(jade, 0, 26), 2);
  c.draw(round({{-15, 4}, {-17, -8}, {-8, -12}, {-9, -22}, {3, -26}, {14, -19}, {10, -9}, {17, -4}, {14, 4}}),
         shaded(jade, -26, 6), 2);
  c.stroke(line({{-4, -18}, {4, -20}, {6, -12}, {-3, -6}, {6, -1}}), {1.6f, 0.6f, 0.6f, 0.3f}, lit(jade, 0.45f));
  c.paint(corners({-17, 19, 34, 4}), clear(silk, 0.85f));
}
void token(Canvas& c) {
  c.draw(round({{-15, -19}, {0, -28}, {15, -19}, {16, 6}, {9, 16}, {-9, 16}, {-16, 6}}), shaded(brass, -28, 18), 2.2f);
  c.stroke(round({{-10, -15}, {0, -21}, {10, -15}, {11, 3}, {6, 10}, {-6, 10}, {-11, 3}}), {1.2f, 1, 1, 0.2f},
           tone(0x6b430c), true);
  c.write("令", {0, -5}, {19, tone(0x7a1c10), tone(0x7a1c10)});
  tassel(c, {0, 14}, 15);
}
void key(Canvas& c) {
  c.stroke(Path{{-4, 4}, {21, 23}}, {9, 1, 1, 0}, tone(0x2a1608));
  c.stroke(Path{{12, 17}, {18, 9}}, {8, 1, 1, 0}, tone(0x2a1608));
  c.stroke(Path{{18, 21}, {24, 14}}, {8, 1, 1, 0}, tone(0x2a1608));
  c.stroke(Path::oval({-12, -9}, {10, 10}), {10, 1, 1, 0}, tone(0x2a1608), true);
  c.stroke(Path{{-4, 4}, {21, 23}}, {5, 1, 1, 0}, brass);
  c.stroke(Path{{12, 17}, {17, 10}}, {4, 1, 1, 0}, brass);
  c.stroke(Path{{18, 21}, {23, 15}}, {4, 1, 1, 0}, brass);
  c.stroke(Path::oval({-12, -9}, {10, 10}), {6, 1, 1, 0}, paler(brass, 0.2f), true);
}
void flask(Canvas& c) {  // a gourd
  c.draw(round({{-9, -12},
                {-4, -21},
                {4, -21},
                {9, -12},
                {6, -3},
                {17, 6},
                {16, 20},
                {0, 27},
                {-16, 20},
                {-17, 6},
                {-6, -3}}),
         shaded(tone(0xc07a30), -22, 27), 2.2f);
  c.stroke(line({{-8, -2}, {0, 0}, {8, -2}}), {3.4f, 1, 1, 0.2f}, silk);
  tassel(c, {7, -2}, 16);
  c.draw(corners({-3.5f, -28, 7, 7}), shaded(timber, -28, -20), 1.5f);
  shine(c, {{-11, 8}, {-11, 16}, {-6, 21}}, 3.2f);
}
void jar(Canvas& c) {
  c.draw(round({{-11, -15}, {11, -15}, {24, 0}, {20, 20}, {10, 26}, {-10, 26}, {-20, 20}, {-24, 0}}),
         shaded(tone(0x6b4230), -16, 27), 2.2f);
  c.draw(round({{-13, -15}, {-11, -26}, {11, -26}, {13, -15}, {0, -11}}), shaded(silk, -27, -10), 1.8f);
  c.draw({{0, -9}, {15, 5}, {0, 19}, {-15, 5}}, tone(0xd6452c), 1.4f);
  c.write("酒", {0, 5}, {16, tone(0xffe9b8), tone(0xffe9b8)});
}
void cup(Canvas& c) {  // a bronze beaker on three legs
  for (float x : {-9.f, 0.f, 9.f})
    c.draw({{x - 2, 8}, {x + 2, 8}, {x * 1.5f + 1.5f, 27}, {x * 1.5f - 1.5f, 27}}, shaded(tone(0x5d8a76), 6, 28), 1.3f);
  c.draw(round({{-27, -20}, {-10, -12}, {9, -12}, {27, -24}, {17, 0}, {11, 11}, {-11, 11}, {-15, -1}}),
         shaded(tone(0x76ab92), -24, 12), 2);
  for (float x : {-6.f, 6.f}) c.draw(corners({x - 1.5f, -23, 3, 11}), shaded(brass, -24, -10), 1.1f);
}
void pill(Canvas& c) {
  for (Vec2 m : {Vec2{-11, 9}, Vec2{12, 10}, Vec2{1, -9}}) {
    c.draw(Path::oval(m, {12, 12}), shaded(tone(0xc2401f), m.y - 12, m.y + 13), 1.8f);
    c.paint([=](Vec2 p) { return disc(p, {m.x - 4, m.y - 5}, 3); }, tone(0xffffff, 0.7f), 3);
  }
}
void gem(Canvas& c) {
  Tone blue = tone(0x4aa6d0);
  c.draw({{-17, -19}, {17, -19}, {28, -5}, {0, 27}, {-28, -5}}, shaded(blue, -20, 28), 2.2f);
  c.paint(Path{{-17, -19}, {-9, -5}, {-28, -5}}, tone(0xffffff, 0.35f));
  c.paint(Path{{-9, -5}, {0, -19}, {9, -5}}, tone(0xffffff, 0.55f));
  c.paint(Path{{-9, -5}, {9, -5}, {0, 27}}, tone(0xffffff, 0.22f));
  c.paint(Path{{9, -5}, {28, -5}, {0, 27}}, tone(0x0a2a4a, 0.25f));
}
void pendant(Canvas& c) {  // a jade ring on a cord
  c.stroke(line({{-2, -28}, {0, -16}}), {2, 1, 1, 0}, cord);
  c.stroke(Path::oval({0, 0}, {12, 12}), {13.5f, 1, 1, 0}, tone(0x16382a), true);
  c.stroke(Path::oval({0, 0}, {12, 12}), {10, 1, 1, 0.1f}, jade, true);
  c.stroke(Path::oval({0, 0}, {13.5f, 13.5f}, 190, 290), {2.6f, 0.2f, 0.2f, 0}, tone(0xffffff, 0.65f));
  tassel(c, {0, 14}, 15);
}
void sword(Canvas& c) {
  c.draw({{22, -28}, {26, -20}, {-5, 13}, {-11, 7}}, shaded(steel, -28, 12), 1.8f);
  c.stroke(Path{{22, -23}, {-7, 9}}, {1.3f, 1, 1, 0}, tone(0x6d7a80));
  c.stroke(Path{{-16, 1}, {0, 17}}, {7, 0.8f, 0.8f, 0}, tone(0x2a1608));
  c.stroke(Path{{-15, 2}, {-1, 16}}, {4.2f, 0.8f, 0.8f, 0}, brass);
  c.stroke(Path{{-9, 10}, {-20, 21}}, {6.5f, 1, 1, 0}, tone(0x2a1608));
  c.stroke(Path{{-9, 10}, {-20, 21}}, {4, 1, 1, 0}, leather);
  c.draw(Path::oval({-22, 23}, {3.6f, 3.6f}), brass, 1.4f);
  tassel(c, {-21, 24}, 6);
}
void sabre(Canvas& c) {
  c.draw(Path::curve({{-9, 10}, {4, -6}, {13, -25}, {25, -28}, {22, -8}, {-1, 16}}), shaded(steel, -28, 16), 1.8f);
  shine(c, {{20, -22}, {14, -6}, {1, 10}}, 2.2f);
  c.stroke(Path{{-15, 6}, {0, 20}}, {6.5f, 0.8f, 0.8f, 0}, tone(0x2a1608));
  c.stroke(Path{{-14, 7}, {-1, 19}}, {3.8f, 0.8f, 0.8f, 0}, brass);
  c.stroke(Path{{-8, 13}, {-20, 25}}, {6.5f, 1, 1, 0}, tone(0x2a1608));
  c.stroke(Path{{-8, 13}, {-20, 25}}, {4, 1, 1, 0}, silk);
}
void spear(Canvas& c) {
  c.stroke(Path{{-26, 27}, {15, -14}}, {5, 1, 1, 0}, tone(0x2a1608));
  c.stroke(Path{{-26, 27}, {15, -14}}, {2.8f, 1, 1, 0}, timber);
  c.draw(round({{11, -17}, {17, -11}, {10, 2}, {3, 4}, {0, -3}}), shaded(silk, -18, 4), 1.3f);
  c.draw({{28, -28}, {24, -12}, {16, -13}, {14, -20}}, shaded(steel, -28, -10), 1.7f);
}
void bow(Canvas& c) {
  c.stroke(line({{-22, -24}, {2, -22}, {15, -6}, {13, 9}, {22, 25}}), {6.5f, 0.4f, 0.4f, 0}, tone(0x2a1608));
  c.stroke(line({{-22, -24}, {2, -22}, {15, -6}, {13, 9}, {22, 25}}), {4, 0.4f, 0.4f, 0}, tone(0x9a4e22));
  c.stroke(Path{{-22, -24}, {22, 25}}, {1.3f, 1, 1, 0}, tone(0xf3e6cc));
  c.stroke(Path{{-22, 22}, {24, -22}}, {2.4f, 1, 1, 0}, tone(0x4b2f1d));
  c.draw({{28, -26}, {25, -16}, {18, -22}}, steel, 1.3f);
  c.draw({{-28, 22}, {-20, 14}, {-15, 19}, {-22, 27}}, shaded(silk, 14, 28), 1.2f);
}
void shield(Canvas& c) {
  c.draw(round({{0, -28}, {21, -20}, {23, 2}, {0, 28}, {-23, 2}, {-21, -20}}), shaded(brass, -28, 28), 2.2f);
  c.draw(round({{0, -22}, {15, -15}, {17, 1}, {0, 20}, {-17, 1}, {-15, -15}}), shaded(tone(0x8f2a1c), -24, 22), 1.3f);
  c.draw(Path::oval({0, -3}, {7.5f, 7.5f}), shaded(brass, -12, 6), 1.4f);
}
void armour(Canvas& c) {
  for (float s : {-1.f, 1.f})
    c.draw(round({{s * 12, -22}, {s * 25, -16}, {s * 28, 0}, {s * 17, 1}}), shaded(tone(0x8f2a1c), -24, 2), 1.8f);
  c.draw(
      round({{-12, -23}, {-6, -17}, {6, -17}, {12, -23}, {18, -8}, {15, 8}, {20, 26}, {-20, 26}, {-15, 8}, {-18, -8}}),
      shaded(tone(0x7d8a90), -24, 28), 2.1f);
  for (int r = 0; r < 5; ++r)
    for (int i = 0; i < 5; ++i) {
      float y = -9 + float(r) * 7, x = -12 + float(i) * 6;
      if (r != 2) c.stroke(Path::oval({x, y}, {3, 3.6f}, 0, 180), {1.1f, 1, 1, 0}, tone(0x37424a));
    }
  c.draw(corners({-16, 3, 32, 5.5f}), shaded(brass, 2, 9), 1.3f);
}
void helmet(Canvas& c) {
  c.draw(round({{-3, -22}, {-1, -31}, {10, -30}, {22, -18}, {13, -21}, {4, -19}}), shaded(silk, -31, -16), 1.4f);
  c.draw(round({{-20, 8},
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
         shaded(steel, -20, 26), 2.1f);
  c.draw({{-21, 1}, {21, 1}, {21, 8}, {-21, 8}}, shaded(brass, 0, 9), 1.4f);
  shine(c, {{-12, -3}, {-9, -11}, {-2, -15}}, 3);
}
void drum(Canvas& c) {
  c.draw(round({{-24, -9}, {24, -9}, {27, 4}, {22, 19}, {-22, 19}, {-27, 4}}), shaded(silk, -10, 22), 2.2f);
  c.draw(Path::oval({0, -10}, {25, 9}), shaded(tone(0xf0dfb8), -20, 8), 2);
  for (int i = -3; i <= 3; ++i)
    c.paint(
        [=](Vec2 p) {
          return disc(p, {float(i) * 7.4f, 3.5f - std::fabs(float(i)) * 1.2f}, 1.7f);
        },
        ink::lightGold);
  c.stroke(Path{{-6, -14}, {20, -28}}, {4, 1, 1, 0}, tone(0x6b4428));
  c.draw(Path::oval({-7, -13}, {4, 3.4f}), silk, 1.2f);
}
void banner(Canvas& c, Tone cloth) {
  c.stroke(Path{{-17, 29}, {-17, -28}}, {4.6f, 1, 1, 0}, tone(0x2a1608));
  c.stroke(Path{{-17, 29}, {-17, -28}}, {2.4f, 1, 1, 0}, timber);
  c.draw(round({{-16, -24}, {-2, -21}, {12, -26}, {26, -21}, {20, -10}, {26, 2}, {11, 0}, {-2, 4}, {-16, 1}}),
         shaded(cloth, -26, 6), 2);
  c.draw(Path::oval({-17, -28}, {3, 3}), brass, 1.2f);
}
void redBanner(Canvas& c) { banner(c, silk); }
void blueBanner(Canvas& c) { banner(c, tone(0x2f6a9a)); }
void hammer(Canvas& c) {
  c.stroke(Path{{-21, 25}, {7, -8}}, {7, 1, 1, 0}, tone(0x2a1608));
  c.stroke(Path{{-21, 25}, {7, -8}}, {4.4f, 1, 1, 0}, timber);
  c.draw({{-9, -17}, {4, -29}, {27, -6}, {16, 6}}, shaded(tone(0x8b979d), -30, 6), 2);
  c.paint(Path{{-9, -17}, {4, -29}, {9, -24}, {-4, -12}}, tone(0xffffff, 0.35f));
}
void map(Canvas& c) {
  c.draw({{-26, -17}, {-9, -22}, {9, -16}, {26, -21}, {26, 17}, {9, 22}, {-9, 16}, {-26, 21}},
         shaded(tone(0xe9d3a0), -24, 40), 2);
  for (float x : {-9.f, 9.f})
    c.stroke(Path{{x, x < 0 ? -21.f : -15.f}, {x, x < 0 ? 15.f : 21.f}}, {1, 1, 1, 0}, tone(0x9a7c48));
  c.stroke(line({{-20, 10}, {-12, 2}, {-3, 6}, {6, -4}, {16, -6}}), {2.2f, 1, 1, 0.4f}, tone(0x3c7a8c));
  c.write("×", {17, -8}, {15, silk, silk});
}
void lantern(Canvas& c) {
  c.stroke(Path{{0, -30}, {0, -20}}, {2, 1, 1, 0}, tone(0x4b2f1d));
  c.paint([](Vec2 p) { return disc(p, {0, -2}, 21); }, tone(0xffb050, 0.45f), 16);
  c.draw(
      round({{-9, -16}, {9, -16}, {22, -2}, {9, 12}, {-9, 12}, {-22, -2}}),
      [](Vec2 p, float) {
        return mix(tone(0xffb45a), tone(0xc22a14), length({p.x, p.y + 2}) / 19);
      },
      2);
  for (float w : {8.f, 16.f}) c.stroke(Path::oval({0, -2}, {w, 14}), {1, 1, 1, 0.2f}, tone(0x7a1a0c, 0.8f), true);
  for (float y : {-19.f, 11.f}) c.draw(corners({-9, y, 18, 4.5f}), shaded(brass, y, y + 5), 1.2f);
  tassel(c, {0, 14}, 15);
}
void cracker(Canvas& c) {
  for (int i = 0; i < 5; ++i)
    for (float s : {-1.f, 1.f}) {
      Vec2 m{s * 9, -17 + float(i) * 9.5f};
      c.draw({{m.x - s * 8, m.y + 5}, {m.x - s * 6, m.y - 1}, {m.x + s * 9, m.y - 6}, {m.x + s * 8, m.y + 1}},
             shaded(silk, m.y - 6, m.y + 6), 1.3f);
      c.paint([=](Vec2 p) { return disc(p, {m.x + s * 8, m.y - 2.5f}, 2); }, ink::lightGold);
    }
  c.stroke(line({{0, -30}, {1, 0}, {0, 28}}), {2, 1, 0.5f, 0.2f}, ink::lightGold);
}
void egg(Canvas& c) {
  c.draw(round({{0, -28}, {15, -13}, {20, 7}, {12, 24}, {-12, 24}, {-20, 7}, {-15, -13}}),
         shaded(tone(0xf0b53c), -28, 28), 2.2f);
  c.stroke(line({{-19, 3}, {-10, -4}, {0, 3}, {10, -4}, {19, 3}}), {3, 1, 1, 0.1f}, silk);
  shine(c, {{-10, -9}, {-7, -17}, {-2, -21}}, 4);
}
void brokenEgg(Canvas& c) {
  c.paint([](Vec2 p) { return oval(p, {0, 0}, {26, 20}); }, tone(0xffe58a, 0.8f), 18);
  c.draw({{-20, 4}, {-12, 9}, {-7, 1}, {0, 8}, {7, 0}, {12, 8}, {20, 3}, {18, 16}, {10, 25}, {-10, 25}, {-18, 16}},
         shaded(tone(0xf0b53c), 0, 28), 2.2f);
  c.draw({{-24, -4}, {-17, -22}, {-6, -26}, {-8, -18}, {-13, -12}, {-11, -5}, {-18, -1}},
         shaded(tone(0xf0b53c), -26, 0), 1.8f);
  for (Vec2 m : {Vec2{4, -10}, Vec2{14, -18}})
    c.paint(Path{{m.x, m.y - 7},
                 {m.x + 2, m.y - 2},
                 {m.x + 7, m.y},
                 {m.x + 2, m.y + 2},
                 {m.x, m.y + 7},
                 {m.x - 2, m.y + 2},
                 {m.x - 7, m.y},
                 {m.x - 2, m.y - 2}},
            tone(0xfffbe0));
}
void fan(Canvas& c) {  // of feathers
  for (int i = -4; i <= 4; ++i) {
    float a = float(i) * 0.27f;
    Vec2 d{std::sin(a), -std::cos(a)}, n{-d.y, d.x}, o{0, 12};
    auto at = [&](float along, float side) { return o + d * along + n * side; };
    c.draw(round({at(4, -1.5f), at(22, -5), at(38, -4.5f), at(41, 0), at(38, 4.5f), at(22, 5), at(4, 1.5f)}),
           fall(tone(0xffffff), tone(0xb9c4c6), -28, 14), 1.1f);
    c.stroke(Path{at(4, 0), at(36, 0)}, {0.9f, 1, 0.4f, 0}, tone(0x7d8a8e));
  }
  c.stroke(Path{{0, 6}, {0, 29}}, {6.5f, 1, 1, 0}, tone(0x2a1608));
  c.stroke(Path{{0, 6}, {0, 29}}, {4, 1, 1, 0}, leather);
}
void fire(Canvas& c) {
  c.draw(round({{0, -30}, {7, -13}, {17, -15}, {21, 8}, {12, 24}, {-12, 24}, {-21, 9}, {-13, -5}, {-9, -11}}),
         fall(tone(0xf06a22), tone(0xc0220f), -28, 26), 2);
  c.paint(round({{1, -11}, {5, 1}, {12, 4}, {10, 18}, {0, 23}, {-11, 17}, {-9, 4}}),
          fall(tone(0xffd45a), tone(0xf58a2a), -10, 22));
  c.paint(round({{0, 6}, {5, 14}, {0, 21}, {-5, 14}}), tone(0xfff6c8));
}
void drop(Canvas& c) {
  c.draw(round({{0, -29}, {10, -10}, {18, 7}, {11, 23}, {-11, 23}, {-18, 7}, {-10, -10}}),
         shaded(tone(0xc6281c), -28, 26), 2.2f);
  shine(c, {{-9, 5}, {-8, 13}, {-2, 18}}, 3.4f);
}
void hourglass(Canvas& c) {
  c.draw({{-13, -20}, {13, -20}, {3, 0}, {13, 20}, {-13, 20}, {-3, 0}}, tone(0xe2eef0, 0.85f), 1.8f);
  c.paint(Path{{-8, -11}, {8, -11}, {2, 0}, {-2, 0}}, tone(0xe0a83c));
  c.paint(Path{{-10, 18}, {0, 7}, {10, 18}}, tone(0xe0a83c));
  for (float y : {-27.f, 20.f}) c.draw(corners({-18, y, 36, 7}), shaded(timber, y, y + 8), 1.8f);
}
void crossedSwords(Canvas& c) {
  Canvas small = c.placed({0, 0}, 0.95f);
  sword(small);
  Canvas other = c.placed({0, 0}, -0.95f, 0.95f);
  sword(other);
}
void eye(Canvas& c) {
  c.draw(round({{-28, 0}, {-12, -14}, {12, -14}, {28, 0}, {12, 13}, {-12, 13}}), tone(0xfbf2dc), 2.4f);
  c.draw(Path::oval({0, -1}, {11, 11}), shaded(tone(0x3c7a8c), -12, 12), 1.6f);
  c.paint([](Vec2 p) { return disc(p, {0, -1}, 5); }, ink::black);
  c.paint([](Vec2 p) { return disc(p, {-4, -5}, 2.6f); }, tone(0xffffff));
}
void hands(Canvas& c) {  // a helping hand
  c.draw(
      round({{-27, 6}, {-13, -3}, {0, 0}, {12, -2}, {16, 3}, {8, 8}, {22, 2}, {28, 6}, {12, 19}, {-8, 20}, {-27, 19}}),
      shaded(tone(0xe9bf94), -4, 24), 2);
  c.draw(round({{-7, -26}, {0, -20}, {7, -26}, {14, -19}, {0, -3}, {-14, -19}}), shaded(silk, -28, -2), 1.8f);
}
void house(Canvas& c) {
  c.draw(corners({-18, -2, 36, 26}), shaded(tone(0xead9b2), -4, 40), 2);
  c.draw(corners({-6, 7, 12, 17}), tone(0x4a2818), 1.4f);
  c.draw(round({{-30, 1}, {-18, -7}, {-10, -22}, {10, -22}, {18, -7}, {30, 1}, {15, 3}, {-15, 3}}),
         shaded(tone(0x52606a), -24, 4), 2.1f);
  c.draw(corners({-13, -25, 26, 4}), brass, 1.2f);
}
void person(Canvas& c) {
  c.draw(round({{-24, 27}, {-20, 7}, {-8, 1}, {8, 1}, {20, 7}, {24, 27}}), shaded(tone(0x3c6e86), 0, 28), 2.1f);
  c.draw(Path::oval({0, -10}, {11, 12.5f}), shaded(tone(0xe9bf94), -24, 12), 2);
  c.draw(round({{-12, -12}, {-8, -22}, {0, -24}, {8, -22}, {12, -12}, {0, -16}}), ink::black, 1);
  c.draw(Path::oval({0, -26}, {5, 4.5f}), ink::black, 1);
}
void lightning(Canvas& c) {
  c.draw({{6, -29}, {-17, 4}, {-3, 4}, {-8, 29}, {18, -7}, {3, -7}, {13, -29}},
         fall(tone(0xfff2a8), tone(0xf0982a), -28, 28), 2.2f);
}
void heart(Canvas& c) {
  c.draw(round({{0, -13}, {12, -24}, {26, -14}, {21, 5}, {0, 26}, {-21, 5}, {-26, -14}, {-12, -24}}),
         shaded(tone(0xd2382a), -24, 28), 2.2f);
  shine(c, {{-18, -4}, {-18, -12}, {-12, -16}}, 4);
}
void leaf(Canvas& c, Tone colour) {
  c.draw(round({{23, -26}, {19, 4}, {0, 20}, {-18, 18}, {-19, 0}, {-4, -18}}), shaded(colour, -26, 24), 2);
  c.stroke(line({{19, -21}, {-4, 4}, {-26, 27}}), {2.4f, 0.4f, 1, 0.2f}, lit(colour, 0.4f));
}
void greenLeaf(Canvas& c) { leaf(c, tone(0x6aa544)); }
void redLeaf(Canvas& c) { leaf(c, tone(0xd9702a)); }
void blossom(Canvas& c) {
  for (int i = 0; i < 5; ++i) {
    float a = float(i) * 1.2566f - 1.57f;
    c.draw(Path::oval({std::cos(a) * 14, std::sin(a) * 14}, {11.5f, 11.5f}), shaded(tone(0xf0a0a8), -26, 26), 1.5f,
           tone(0x7a2a38));
  }
  c.paint([](Vec2 p) { return disc(p, {}, 12); }, tone(0xfbd0d0));
  for (int i = 0; i < 8; ++i)
    c.paint(
        [=](Vec2 p) {
          return disc(p, {std::cos(float(i) * 0.785f) * 8, std::sin(float(i) * 0.785f) * 8}, 1.8f);
        },
        tone(0xd98a1e));
}
void snow(Canvas& c) {
  for (int i = 0; i < 6; ++i) {
    float a = float(i) * float(M_PI) / 3;
    Vec2 d{std::cos(a), std::sin(a)}, n{-d.y, d.x};
    for (Tone t : {tone(0x1c3a52), tone(0xeaf6fb)}) {
      float w = t[0] < 0.5f ? 6.5f : 3.6f;
      c.stroke(Path{{}, d * 27}, {w, 1, 1, 0}, t);
      for (float s : {-1.f, 1.f}) c.stroke(Path{d * 14, d * 22 + n * (8 * s)}, {w, 1, 1, 0}, t);
    }
  }
}
void sun(Canvas& c) {
  for (int i = 0; i < 12; ++i) {
    float a = float(i) * 0.5236f;
    Vec2 d{std::cos(a), std::sin(a)}, n{-d.y, d.x};
    c.draw({d * 16 + n * 4, d * 29, d * 16 - n * 4}, tone(0xf0982a), 1.3f);
  }
  c.draw(Path::oval({}, {17, 17}), fall(tone(0xffe58a), tone(0xf08a22), -17, 17), 2);
}
void dice(Canvas& c) {
  c.draw(round({{-21, -21}, {21, -21}, {21, 21}, {-21, 21}}), fall(tone(0xffffff), tone(0xd2c8b4), -22, 24), 2.2f);
  for (Vec2 m : {Vec2{-9, -9}, Vec2{9, -9}, Vec2{0, 0}, Vec2{-9, 9}, Vec2{9, 9}})
    c.paint([=](Vec2 p) { return disc(p, m, 4); }, silk);
}
void skull(Canvas& c) {
  c.draw(round({{0, -27}, {19, -19}, {22, 0}, {13, 10}, {11, 23}, {-11, 23}, {-13, 10}, {-22, 0}, {-19, -19}}),
         fall(tone(0xf6efe0), tone(0xa99f8c), -27, 26), 2.1f);
  for (float s : {-1.f, 1.f}) c.paint([=](Vec2 p) { return oval(p, {s * 9, 0}, {6, 6.5f}); }, ink::black);
  c.paint(Path{{0, 6}, {3.5f, 12}, {-3.5f, 12}}, ink::black);
  for (float x : {-5.f, 0.f, 5.f}) c.stroke(Path{{x, 16}, {x, 22}}, {1.4f, 1, 1, 0}, ink::black);
}
void wheel(Canvas& c) {
  c.stroke(Path::oval({}, {22, 22}), {11, 1, 1, 0}, tone(0x2a1608), true);
  c.stroke(Path::oval({}, {22, 22}), {7, 1, 1, 0}, timber, true);
  for (int i = 0; i < 8; ++i) {
    Vec2 d{std::cos(float(i) * 0.785f), std::sin(float(i) * 0.785f)};
    c.stroke(Path{d * 5, d * 19}, {4.4f, 1, 1, 0}, tone(0x2a1608));
    c.stroke(Path{d * 5, d * 19}, {2.2f, 1, 1, 0}, timber);
  }
  c.draw(Path::oval({}, {7, 7}), shaded(brass, -7, 7), 1.6f);
}
void horseHead(Canvas& c) {
  Tone hide = tone(0x8a5230);
  c.draw(round({{6, -27},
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
         shaded(hide, -27, 28), 2.2f);
  c.draw(round({{4, -29}, {14, -24}, {24, -6}, {28, 22}, {20, 10}, {13, -8}, {5, -18}}), tone(0x2a1810), 1.4f);
  c.paint([](Vec2 p) { return oval(p, {-8, -7}, {2.6f, 2.2f}); }, ink::black);
  c.stroke(line({{-24, 7}, {-13, 3}, {-2, 7}, {-1, -18}}), {2.2f, 1, 1, 0}, silk);
}

struct Thing {
  std::string_view name;
  void (*draw)(Canvas&);
};
constexpr Thing things[] = {
    {"gold", gold},
    {"silver", silver},
    {"coins", coins},
    {"wood", wood},
    {"iron", iron},
    {"stone", stone},
    {"grain", grain},
    {"chest", chest},
    {"openChest", openChest},
    {"bag", bag},
    {"gift", gift},
    {"redPacket", redPacket},
    {"scroll", scrollThing},
    {"book", book},
    {"letter", letter},
    {"sealStone", sealStone},
    {"token", token},
    {"key", key},
    {"flask", flask},
    {"jar", jar},
    {"cup", cup},
    {"pill", pill},
    {"gem", gem},
    {"pendant", pendant},
    {"sword", sword},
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
    {"map", map},
    {"lantern", lantern},
    {"cracker", cracker},
    {"egg", egg},
    {"brokenEgg", brokenEgg},
    {"fan", fan},
    {"fire", fire},
    {"drop", drop},
    {"hourglass", hourglass},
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
    {"dice", dice},
    {"skull", skull},
    {"wheel", wheel},
    {"horse", horseHead},
};

void thing(Canvas& c, const Order& o) {
  for (auto& word : o.words) drawThing(c, word, o.centre(), std::min(o.w(), o.h()) * 0.96f);
}

constexpr Look looks[] = {{"thing", thing}};

}  // namespace

bool drawThing(Canvas& canvas, std::string_view name, Vec2 centre, float size) {
  for (auto& thing : things) {
    if (thing.name != name) continue;
    Canvas inner = canvas.placed(centre, size / 62);
    thing.draw(inner);
    return true;
  }
  return false;
}

std::span<const Look> thingLooks() { return looks; }

}  // namespace paint
