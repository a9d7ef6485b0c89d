// What can be owned, bought and won, alone or as a heap in a sack, a chest or a cart.
#include "platform/scene/paint/look.h"
#include "platform/scene/paint/things.h"

namespace paint {

namespace {

using namespace stuff;

void ingot(Canvas& c, Tone metal) {  // a hull with a hump in its middle
  c.draw(rounded(
             {{-29, -8}, {-21, -11}, {-13, -3}, {13, -3}, {21, -11}, {29, -8}, {26, 8}, {16, 20}, {-16, 20}, {-26, 8}}),
         shiny(metal, -14, 22), 2.2f);
  c.draw(rounded({{-19, -3}, {-12, -14}, {0, -18}, {12, -14}, {19, -3}, {0, 5}}), shiny(paler(metal, 0.25f), -18, 8),
         1.8f);
  shine(c, {{-21, 4}, {-15, 13}, {-4, 16}}, 3);
  shine(c, {{-9, -9}, {-3, -14}, {4, -14}}, 3);
}

void gold(Canvas& c) { ingot(c, tone(0xe8ae38)); }
void silver(Canvas& c) { ingot(c, tone(0xb7c4cb)); }

void coins(Canvas& c) {
  coin(c, {-9, 10}, 16);
  coin(c, {11, 9}, 16);
  coin(c, {1, -8}, 17);
}

void wood(Canvas& c) {  // three logs, the cut ends on the left
  for (Vec2 m : {Vec2{-2, 13}, Vec2{-6, -1}, Vec2{2, -14}}) {
    c.draw(
        rounded({{m.x - 20, m.y - 7}, {m.x + 18, m.y - 7}, {m.x + 21, m.y}, {m.x + 18, m.y + 7}, {m.x - 20, m.y + 7}}),
        shiny(timber, m.y - 9, m.y + 9), 1.8f);
    for (float y : {-3.f, 2.f}) {
      c.stroke(line({{m.x - 10, m.y + y}, {m.x + 4, m.y + y + 1}, {m.x + 16, m.y + y}}),
               tapered(1, 0.3f, 0.3f).trembling(0.4f), tone(0x5a3418));
    }
    c.draw(Path::oval({m.x - 20, m.y}, {5.5f, 7}), tone(0xe7c48a), 1.5f);
    c.outline(Path::oval({m.x - 20, m.y}, {2.4f, 3.4f}), even(1.1f).trembling(0.3f), tone(0x9a6a36));
  }
}

void iron(Canvas& c) {  // three bars
  for (Vec2 m : {Vec2{-12, 12}, Vec2{13, 12}, Vec2{0, -5}}) {
    c.draw({{m.x - 9, m.y - 7}, {m.x + 9, m.y - 7}, {m.x + 15, m.y + 8}, {m.x - 15, m.y + 8}},
           shiny(tone(0x76858e), m.y - 8, m.y + 10), 1.8f);
    c.paint(Path{{m.x - 9, m.y - 7}, {m.x + 9, m.y - 7}, {m.x + 7, m.y - 2}, {m.x - 8, m.y - 2}},
            tone(0xd5e0e4, 0.65f));
  }
}

void steel(Canvas& c) { ingot(c, tone(0x5d93bd)); }

void ironBar(Canvas& c) {
  c.draw({{-27, 2}, {-15, -15}, {27, -15}, {17, 2}}, shiny(tone(0x9a7460), -16, 4), 2.2f);
  c.draw({{-27, 2}, {17, 2}, {14, 19}, {-23, 19}}, shiny(tone(0x6e4b3c), 0, 20), 2.2f);
  c.draw({{17, 2}, {27, -15}, {24, 3}, {14, 19}}, tone(0x4a3027), 2.2f);
  shine(c, {{-18, -2}, {-10, -11}, {2, -11}}, 3);
}

void filings(Canvas& c) {  // a heap, with some curls on it
  c.draw(rounded({{-28, 19}, {-17, 3}, {-5, -9}, {5, -8}, {17, 5}, {28, 19}, {0, 23}}), shiny(tone(0x59656c), -10, 24),
         2);
  for (int i = 0; i < 26; ++i) {
    float y = -4 + 23 * chance(i, 3);
    float x = (chance(i, 7) - 0.5f) * 1.7f * (y + 12);
    c.stroke(line({{x - 3, y + 2}, {x, y - 2}, {x + 3, y + 1}}), tapered(2, 0.9f, 0.4f).trembling(0.3f),
             i % 3 ? tone(0xc3ced3) : tone(0x2f383d));
  }
  for (Vec2 m : {Vec2{-13, -12}, Vec2{10, -15}}) {
    c.stroke(line({{m.x - 7, m.y + 6}, {m.x - 5, m.y - 4}, {m.x + 4, m.y - 5}, {m.x + 4, m.y + 3}, {m.x - 1, m.y + 2}}),
             tapered(3, 0.9f, 0.5f).trembling(0.2f), tone(0xaab8bf));
  }
}

void stone(Canvas& c) {
  c.draw({{-27, 10}, {-18, -8}, {-4, -19}, {14, -15}, {27, 2}, {25, 17}, {6, 22}, {-18, 20}},
         shiny(tone(0xa39a8c), -20, 24), 2.2f);
  c.paint(Path{{-18, -8}, {-4, -19}, {14, -15}, {4, -4}, {-8, -1}}, tone(0xece4d4, 0.5f));
  for (auto& crack : {Path{{-8, -1}, {-12, 19}}, Path{{4, -4}, {9, 21}}, Path{{-8, -1}, {4, -4}, {26, 3}}})
    c.stroke(crack, tapered(1.5f, 0.7f, 0.3f).trembling(0.5f), tone(0x4a4238));
}

void grain(Canvas& c) {  // a sheaf that opens above its band
  for (int i : {-3, 3, -2, 2, -1, 1, 0}) {
    float x = float(i);
    Vec2 foot{x * 2.6f, 27};
    Vec2 band{x * 1.3f, 9};
    Vec2 tip{x * 8.2f, -25 + x * x * 1.5f};
    c.stroke(line({foot, band, band + (tip - band) * 0.5f, tip}), tapered(2.2f, 0.8f, 0.5f), tone(0xa87a22));
    for (int k = 0; k < 6; ++k) {
      Vec2 at = band + (tip - band) * (0.36f + 0.13f * float(k));
      float side = k & 1 ? 2.3f : -2.3f;
      c.draw(Path::oval({at.x + side, at.y}, {2.7f, 4.1f}), shiny(tone(0xf0be48), at.y - 4, at.y + 4), 0.8f,
             tone(0x6b430c));
    }
  }
  c.draw(rounded({{-7, 6}, {0, 8}, {7, 6}, {7, 12}, {0, 14}, {-7, 12}}), shiny(silk, 4, 14), 1.4f);
}

void chestBody(Canvas& c, Tone body = tone(0x8c4a26), Tone bands = brass) {
  c.draw({{-25, 2}, {25, 2}, {23, 23}, {-23, 23}}, shiny(body, 0, 24), 2.2f);
  for (float x : {-17.f, 17.f}) c.draw(Path::rectangle({x - 3, 2, 6, 21}), shiny(bands, 0, 24), 1.2f);
}

void closedChest(Canvas& c, Tone body, Tone bands) {  // box, lid, bands, lock
  chestBody(c, body, bands);
  c.draw(rounded({{-26, 3}, {-24, -12}, {-12, -19}, {12, -19}, {24, -12}, {26, 3}}), shiny(paler(body, 0.1f), -20, 4),
         2.2f);
  for (float x : {-17.f, 17.f})
    c.draw({{x - 3, -14}, {x + 3, -16}, {x + 3, 2}, {x - 3, 2}}, shiny(bands, -18, 4), 1.2f);
  c.draw(Path::oval({0, 4}, {6.5f, 7}), shiny(bands, -3, 11), 1.6f);
  c.paint([](Vec2 p) { return std::min(disc(p, {0, 2.5f}, 1.8f), box(p, {0, 6}, {0.9f, 3})); }, ink::black);
}

void chest(Canvas& c) { closedChest(c, tone(0x8c4a26), brass); }
void bronzeChest(Canvas& c) { closedChest(c, tone(0x4f8a70), tone(0xc98a4a)); }
void silverChest(Canvas& c) { closedChest(c, tone(0xa9b8c2), tone(0x4f6f94)); }
void goldChest(Canvas& c) { closedChest(c, tone(0xe0a32e), silk); }

void raisedLid(Canvas& c) {
  c.draw(rounded({{-23, 9}, {-28, -18}, {-14, -27}, {14, -27}, {28, -18}, {23, 9}}), shiny(tone(0x5e2f18), -28, 0),
         2.2f);
}

void emptyChest(Canvas& c) {
  raisedLid(c);
  c.draw({{-20, -7}, {20, -7}, {25, 3}, {-25, 3}}, tone(0x1c0f08), 1.8f);
  chestBody(c);
}

void openChest(Canvas& c) {
  raisedLid(c);
  c.paint([](Vec2 p) { return oval(p, {0, -4}, {19, 11}); }, tone(0xffe08a, 0.85f), 12);
  for (Vec2 m : {Vec2{-14, 0}, Vec2{13, 0}, Vec2{-1, -5}}) coin(c, m, 8.5f);
  chestBody(c);
}

void bag(Canvas& c) {  // ruffled above its cord
  c.draw(rounded({{-8, -14}, {8, -14}, {22, 4}, {23, 20}, {0, 26}, {-23, 20}, {-22, 4}}),
         shiny(tone(0xb9763a), -16, 26), 2.2f);
  c.draw({{-12, -26}, {-5, -22}, {0, -27}, {5, -22}, {12, -26}, {8, -13}, {-8, -13}}, shiny(tone(0xd09550), -28, -12),
         1.8f);
  c.stroke(line({{-10, -13}, {0, -11}, {10, -13}}), even(4).trembling(0.2f), silk);
  tassel(c, {5, -12}, 17);
  shine(c, {{-15, 4}, {-17, 13}, {-12, 20}}, 3.2f);
}

void openSack(Canvas& c) {
  c.draw(rounded({{-15, -2}, {0, 2}, {15, -2}, {24, 11}, {22, 24}, {0, 27}, {-22, 24}, {-24, 11}}),
         shiny(tone(0xb9763a), -6, 28), 2.2f);
  Path rim = line({{-16, -3}, {0, 1.5f}, {16, -3}});
  c.stroke(rim, even(8), dark);
  c.stroke(rim, even(5), tone(0xe0ac6a));
  shine(c, {{-16, 10}, {-16, 17}, {-11, 21}}, 3.2f);
}

void cart(Canvas& c) {  // shaft, bed, wheel
  c.stroke(Path{{16, 9}, {29, 1}}, even(5), dark);
  c.stroke(Path{{16, 9}, {29, 1}}, even(2.6f), timber);
  c.draw({{-28, 2}, {26, 2}, {22, 13}, {-24, 13}}, shiny(timber, 0, 15), 2);
  drawThing(c, "wheel", {-1, 17}, 27);
}

// A ware that is sold in several amounts: the more, the larger are the heap and what holds it.
void load(Canvas& c, const Options& o) {
  Canvas in = c.placed(o.centre(), o.h() * 0.84f / thingSquare);
  std::string_view holder = o.word(0);

  auto drawHeap = [&](float size, std::initializer_list<Vec2> places) {
    for (Vec2 at : places) drawThing(in, o.word(1), at, size);
  };
  auto drawSack = [&](float part) {
    Canvas at = in.placed({0, 27 * (1 - part)}, part);
    openSack(at);
  };

  if (holder == "pair") drawHeap(50, {{-9, -4}, {9, 4}});
  if (holder == "pile") drawHeap(42, {{0, -10}, {-13, 6}, {13, 9}});
  if (holder == "smallSack") {
    drawHeap(32, {{0, -2}});
    drawSack(0.7f);
  }
  if (holder == "sack") {
    drawHeap(31, {{-9, -6}, {9, -6}});
    drawSack(0.86f);
  }
  if (holder == "largeSack") {
    drawHeap(30, {{0, -18}, {-11, -9}, {11, -9}});
    drawSack(1);
  }
  if (holder == "chest") {
    raisedLid(in);
    drawHeap(32, {{-11, -8}, {11, -8}, {0, -5}});
    chestBody(in);
  }
  if (holder == "cart") {
    drawHeap(26, {{-7, -18}, {9, -18}, {-16, -5}, {0, -5}, {16, -5}});
    cart(in);
  }
}

void pouch(Canvas& c) {  // of silk, with a plum blossom
  c.draw(rounded({{-6, -11}, {6, -11}, {24, 0}, {20, 20}, {0, 26}, {-20, 20}, {-24, 0}}),
         shiny(tone(0x7a4fa0), -14, 28), 2.2f);
  c.draw({{-13, -25}, {-6, -21}, {0, -26}, {6, -21}, {13, -25}, {7, -10}, {-7, -10}}, shiny(tone(0xa87fc8), -28, -8),
         1.8f);

  for (float s : {-1.f, 1.f}) {
    c.stroke(line({{0, -11}, {s * 14, -14}, {s * 22, -8}}), even(2.6f), brass);
    tassel(c, {s * 22, -9}, 15, brass);
  }

  for (int i = 0; i < 5; ++i) {
    float angle = float(i) * 1.2566f - 1.57f;  // fifths of a turn, from the top
    c.draw(Path::oval({std::cos(angle) * 5.4f, 8 + std::sin(angle) * 5.4f}, {4, 4}), tone(0xf6b8c0), 0.9f);
  }
  c.paint([](Vec2 p) { return disc(p, {0, 8}, 3); }, ink::lightGold);
}

void gift(Canvas& c) {  // box, lid, ribbon, bow
  c.draw(Path::rectangle({-22, -8, 44, 32}), shiny(silk, -10, 26), 2.2f);
  c.draw(Path::rectangle({-26, -16, 52, 11}), shiny(paler(silk, 0.1f), -18, -4), 2);
  c.draw(Path::rectangle({-5, -16, 10, 40}), shiny(brass, -16, 26), 1.4f);
  for (float s : {-1.f, 1.f})
    c.draw(rounded({{0, -16}, {s * 6, -28}, {s * 19, -27}, {s * 15, -17}}), shiny(tone(0xf2c04c), -28, -15), 1.6f);
}

void redPacket(Canvas& c) {  // with a coin for a seal
  c.draw(Path::rectangle({-19, -27, 38, 54}), shiny(tone(0xd23a24), -28, 28), 2.2f);
  c.draw(rounded({{-19, -27}, {19, -27}, {19, -15}, {0, -2}, {-19, -15}}), shiny(tone(0xb52a18), -28, 0), 1.5f);
  coin(c, {0, -4}, 9);
}

void scrollThing(Canvas& c) {  // paper with writing, between two rods
  c.draw({{-19, -15}, {19, -15}, {19, 15}, {-19, 15}}, shiny(tone(0xefdcb0), -16, 40), 1.8f);
  for (int i = 0; i < 4; ++i) {
    c.stroke(line({{-11 + float(i) * 7.4f, -9}, {-11 + float(i) * 7.4f, 8 - float(i % 2) * 5}}),
             tapered(2, 0.8f, 0.4f).trembling(0.6f), writing);
  }
  for (float x : {-21.f, 21.f}) {
    c.draw(Path::rectangle({x - 4.5f, -18, 9, 36}), shiny(silk, -20, 20), 1.8f);
    for (float y : {-21.f, 21.f}) c.draw(Path::rectangle({x - 2.5f, y - 4, 5, 8}), shiny(brass, y - 4, y + 5), 1.2f);
  }
}

void book(Canvas& c) {  // pages, cover, label, stitches
  c.draw({{-17, -25}, {21, -25}, {21, 27}, {-17, 27}}, shiny(tone(0xe9d8ae), -26, 28), 1.6f);
  c.draw({{-21, -28}, {17, -28}, {17, 24}, {-21, 24}}, shiny(tone(0x2f5d78), -30, 26), 2);
  c.draw(Path::rectangle({-5, -23, 13, 30}), tone(0xf3e6c2), 1.2f);
  for (int i = 0; i < 4; ++i)
    c.stroke(line({{-20, -19 + float(i) * 12}, {-13, -19 + float(i) * 12}}), even(1.5f), tone(0xf3e6c2));
  c.stroke(line({{-13, -27}, {-13, 23}}), even(1.3f), tone(0xf3e6c2));
  c.write("兵", {1.5f, -15}, 11, ink::black);
  c.write("法", {1.5f, -2}, 11, ink::black);
}

void letter(Canvas& c) {  // its flap is sealed
  c.draw(Path::rectangle({-26, -17, 52, 35}), shiny(tone(0xf0e0bb), -18, 36), 2);
  c.stroke(line({{-25, -16}, {0, 5}, {25, -16}}), even(1.8f).trembling(0.3f), tone(0x7a5c34));
  c.draw(Path::oval({0, 4}, {7.5f, 7.5f}), shiny(silk, -4, 12), 1.5f);
}

void sealStone(Canvas& c) {  // jade, with a beast on top and red ink at its foot
  c.draw({{-16, 4}, {16, 4}, {18, 24}, {-18, 24}}, shiny(jade, 0, 26), 2);
  c.draw(rounded({{-15, 4}, {-17, -8}, {-8, -12}, {-9, -22}, {3, -26}, {14, -19}, {10, -9}, {17, -4}, {14, 4}}),
         shiny(jade, -26, 6), 2);
  c.stroke(line({{-4, -18}, {4, -20}, {6, -12}, {-3, -6}, {6, -1}}), tapered(1.6f, 0.6f, 0.6f).trembling(0.3f),
           lit(jade, 0.45f));
  c.paint(Path::rectangle({-17, 19, 34, 4}), faded(silk, 0.85f));
}

void commandToken(Canvas& c, Tone plate, Tone sign) {
  c.draw(rounded({{-15, -19}, {0, -28}, {15, -19}, {16, 6}, {9, 16}, {-9, 16}, {-16, 6}}), shiny(plate, -28, 18), 2.2f);
  c.outline(rounded({{-10, -15}, {0, -21}, {10, -15}, {11, 3}, {6, 10}, {-6, 10}, {-11, 3}}),
            even(1.2f).trembling(0.2f), lit(plate, 0.45f));
  c.write("令", {0, -5}, 19, sign);
  tassel(c, {0, 14}, 15);
}

void token(Canvas& c) { commandToken(c, brass, tone(0x7a1c10)); }
void redToken(Canvas& c) { commandToken(c, silk, tone(0xffe9b8)); }
void jadeToken(Canvas& c) { commandToken(c, jade, tone(0x123f2e)); }

void key(Canvas& c) {  // all of it in black, then in brass
  c.stroke(Path{{-4, 4}, {21, 23}}, even(9), dark);
  c.stroke(Path{{12, 17}, {18, 9}}, even(8), dark);
  c.stroke(Path{{18, 21}, {24, 14}}, even(8), dark);
  c.outline(Path::oval({-12, -9}, {10, 10}), even(10), dark);
  c.stroke(Path{{-4, 4}, {21, 23}}, even(5), brass);
  c.stroke(Path{{12, 17}, {17, 10}}, even(4), brass);
  c.stroke(Path{{18, 21}, {23, 15}}, even(4), brass);
  c.outline(Path::oval({-12, -9}, {10, 10}), even(6), paler(brass, 0.2f));
}

void flask(Canvas& c) {  // a gourd
  c.draw(rounded({{-9, -12},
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
         shiny(tone(0xc07a30), -22, 27), 2.2f);

  c.stroke(line({{-8, -2}, {0, 0}, {8, -2}}), even(3.4f).trembling(0.2f), silk);
  tassel(c, {7, -2}, 16);
  c.draw(Path::rectangle({-3.5f, -28, 7, 7}), shiny(timber, -28, -20), 1.5f);
  shine(c, {{-11, 8}, {-11, 16}, {-6, 21}}, 3.2f);
}

void jar(Canvas& c) {  // cloth over its mouth, a label on its belly
  c.draw(rounded({{-11, -15}, {11, -15}, {24, 0}, {20, 20}, {10, 26}, {-10, 26}, {-20, 20}, {-24, 0}}),
         shiny(tone(0x6b4230), -16, 27), 2.2f);
  c.draw(rounded({{-13, -15}, {-11, -26}, {11, -26}, {13, -15}, {0, -11}}), shiny(silk, -27, -10), 1.8f);
  c.draw({{0, -9}, {15, 5}, {0, 19}, {-15, 5}}, tone(0xd6452c), 1.4f);
  c.write("酒", {0, 5}, 16, tone(0xffe9b8));
}

void cup(Canvas& c) {  // a bronze beaker on three legs
  for (float x : {-9.f, 0.f, 9.f})
    c.draw({{x - 2, 8}, {x + 2, 8}, {x * 1.5f + 1.5f, 27}, {x * 1.5f - 1.5f, 27}}, shiny(tone(0x5d8a76), 6, 28), 1.3f);
  c.draw(rounded({{-27, -20}, {-10, -12}, {9, -12}, {27, -24}, {17, 0}, {11, 11}, {-11, 11}, {-15, -1}}),
         shiny(tone(0x76ab92), -24, 12), 2);
  for (float x : {-6.f, 6.f}) c.draw(Path::rectangle({x - 1.5f, -23, 3, 11}), shiny(brass, -24, -10), 1.1f);
}

void pill(Canvas& c) {
  for (Vec2 m : {Vec2{-11, 9}, Vec2{12, 10}, Vec2{1, -9}}) {
    c.draw(Path::oval(m, {12, 12}), shiny(tone(0xc2401f), m.y - 12, m.y + 13), 1.8f);
    c.paint([=](Vec2 p) { return disc(p, {m.x - 4, m.y - 5}, 3); }, tone(0xffffff, 0.7f), 3);
  }
}

void gem(Canvas& c) {  // with its facets
  Tone blue = tone(0x4aa6d0);
  c.draw({{-17, -19}, {17, -19}, {28, -5}, {0, 27}, {-28, -5}}, shiny(blue, -20, 28), 2.2f);
  c.paint(Path{{-17, -19}, {-9, -5}, {-28, -5}}, tone(0xffffff, 0.35f));
  c.paint(Path{{-9, -5}, {0, -19}, {9, -5}}, tone(0xffffff, 0.55f));
  c.paint(Path{{-9, -5}, {9, -5}, {0, 27}}, tone(0xffffff, 0.22f));
  c.paint(Path{{9, -5}, {28, -5}, {0, 27}}, tone(0x0a2a4a, 0.25f));
}

void pearl(Canvas& c) {  // on a cushion
  c.draw(rounded({{-27, 14}, {-20, 9}, {20, 9}, {27, 14}, {23, 26}, {-23, 26}}), shiny(silk, 6, 30), 2);
  for (float x : {-26.f, 26.f}) c.draw(Path::oval({x, 15}, {2.8f, 2.8f}), brass, 1.1f);
  c.paint([](Vec2 p) { return disc(p, {0, -6}, 23); }, tone(0xfff0c0, 0.5f), 12);
  c.draw(
      Path::oval({0, -6}, {19, 19}),
      [](Vec2 p) { return mix(tone(0xffffff), tone(0xb79ab4), length({p.x + 6, p.y + 13}) / 30); }, 2.1f);
  shine(c, {{-12, -6}, {-10, -14}, {-3, -18}}, 3.6f);
}

void gateStone(Canvas& c) {  // a slab with eight sides, each with two lines that are whole or broken
  Path rim, face;
  for (int i = 0; i < 8; ++i) {
    float angle = (float(i) + 0.5f) * 0.7854f;  // eighths of a turn
    rim.add({28 * std::cos(angle), 28 * std::sin(angle)});
    face.add({23 * std::cos(angle), 23 * std::sin(angle)});
  }
  c.draw(rim, shiny(tone(0x8f8a80), -28, 34), 2.2f);
  c.draw(face, shiny(tone(0xbfb7a6), -30, 40), 1);

  for (int i = 0; i < 8; ++i) {
    float angle = float(i) * 0.7854f;
    Vec2 out{std::cos(angle), std::sin(angle)};
    Vec2 along{-out.y, out.x};
    for (int k = 0; k < 2; ++k) {
      Vec2 m = out * (14.5f + 4 * float(k));
      bool isBroken = (i * 5 + k * 3) % 4 < 2;
      for (float s : {-1.f, 1.f})
        c.stroke(Path{m + along * (isBroken ? s * 1.4f : 0), m + along * (s * 5)}, even(2), tone(0x4a3a30));
    }
  }

  c.draw(Path::oval({}, {8.5f, 8.5f}), tone(0xf2ead8), 1.2f);
  c.paint(rounded({{0, -8}, {7, -5}, {8, 1}, {5, 7}, {0, 8}, {-3.6f, 4}, {0, 0}, {3.6f, -4}}), tone(0x2a2420));
  c.paint(Path::oval({0, -4}, {1.2f, 1.2f}), tone(0x2a2420));
  c.paint(Path::oval({0, 4}, {1.2f, 1.2f}), tone(0xf2ead8));
}

void peach(Canvas& c) {  // leaves, fruit, the seam in it
  for (float s : {-1.f, 1.f}) {
    c.draw(rounded({{0, 19}, {s * 14, 12}, {s * 29, 15}, {s * 20, 26}, {s * 6, 26}}), shiny(tone(0x5f9a48), 10, 30),
           1.7f);
  }
  c.draw(
      rounded({{1, -28}, {9, -20}, {22, -8}, {22, 10}, {10, 22}, {-10, 22}, {-22, 10}, {-21, -9}, {-9, -19}}),
      [](Vec2 p) { return mix(tone(0xf0586a), tone(0xffe6b8), length({p.x - 1, p.y + 26}) / 44); }, 2.2f);
  c.stroke(line({{1, -26}, {-6, -10}, {-5, 6}, {0, 20}}), tapered(2, 0.3f, 0.6f).trembling(0.1f), tone(0xb8384a));
  shine(c, {{10, -13}, {16, -6}, {16, 3}}, 3);
}

void redBeans(Canvas& c) {  // a token of love; each has a black eye
  c.draw(rounded({{0, -20}, {10, -29}, {27, -27}, {24, -14}, {12, -12}}), shiny(tone(0x5f9a48), -30, -10), 1.7f);
  for (Vec2 m : {Vec2{1, -9}, Vec2{-14, 12}, Vec2{14, 13}}) {
    c.draw(Path::oval(m, {13.5f, 12}), shiny(tone(0xd42a20), m.y - 16, m.y + 18), 2.1f);
    c.paint(rounded({m + Vec2{4, -10.5f}, m + Vec2{11, -6.5f}, m + Vec2{12.6f, 1}, m + Vec2{8, 1}, m + Vec2{3, -5}}),
            ink::black);
    shine(c, {m + Vec2{-9, 1}, m + Vec2{-7, -5}, m + Vec2{-3, -7.5f}}, 3);
  }
}

void horn(Canvas& c) {  // blown to attack
  c.stroke(line({{-16, -9}, {-6, -26}, {14, -22}}), even(2), cord);
  c.draw(rounded({{-28, -20},
                  {-24, -22},
                  {-16, -8},
                  {-2, 2},
                  {14, 0},
                  {25, -13},
                  {29, 0},
                  {24, 15},
                  {8, 22},
                  {-10, 15},
                  {-22, 0}}),
         shiny(tone(0xe9d2a0), -22, 26), 2.2f);

  c.draw(rounded({{24, -16}, {29, -6}, {28, 8}, {23, 15}, {20, 4}, {20, -7}}), shiny(brass, -16, 16), 1.8f);
  c.paint(Path::oval({25, 0}, {2, 9}), dark);
  for (auto& band : {Path{{-19, -12}, {-23, -3}}, Path{{-2, 2}, {-6, 17}}}) {
    c.stroke(band, even(6), dark);
    c.stroke(band, even(3.8f), brass);
  }
  tassel(c, {-5, 15}, 14);
}

void crystals(Canvas& c) {  // three, grown together
  auto grow = [&](float x, float top, float half, Tone base) {
    float shoulder = top + half * 1.2f;
    c.draw({{x - half, shoulder}, {x, top}, {x + half, shoulder}, {x + half * 0.8f, 22}, {x - half * 0.8f, 22}},
           shiny(base, top, 24), 2);
    c.paint(Path{{x - half, shoulder}, {x, top}, {x - half * 0.2f, 22}, {x - half * 0.8f, 22}}, tone(0xffffff, 0.4f));
  };
  grow(-18, -8, 9, tone(0x8fd0c8));
  grow(18, -13, 9, tone(0x7fb8d8));
  grow(0, -28, 12, tone(0xa6dce0));
}

void emberStone(Canvas& c) {  // still hot from the forge
  c.paint([](Vec2 p) { return disc(p, {0, 2}, 22); }, tone(0xff7a20, 0.5f), 16);
  c.draw({{-25, 8}, {-17, -14}, {2, -21}, {21, -12}, {26, 6}, {12, 21}, {-14, 20}}, shiny(tone(0x6a4a44), -22, 24),
         2.2f);
  const Path cracks[] = {line({{-15, -9}, {-5, -2}, {-9, 8}, {-2, 17}}), line({{-5, -2}, {7, -6}, {11, -15}}),
                         line({{7, -6}, {13, 4}, {21, 5}})};
  for (const Path& crack : cracks) c.stroke(crack, tapered(4.4f, 0.6f, 0.5f).trembling(0.2f), tone(0xf0641c));
  for (const Path& crack : cracks) c.stroke(crack, tapered(1.9f, 0.6f, 0.5f).trembling(0.2f), tone(0xffe49a));
}

void starJade(Canvas& c) {  // a disc of jade with a general's star
  c.draw(Path::oval({0, 0}, {27, 27}), shiny(jade, -28, 30), 2.2f);
  c.outline(Path::oval({0, 0}, {22, 22}), even(1.6f), tone(0xdff5e6, 0.7f));
  Path star;
  for (int i = 0; i < 10; ++i) {
    float angle = float(i) * 0.62832f;  // tenths of a turn
    float far = i % 2 ? 7.5f : 18;
    star.add({far * std::sin(angle), 1 - far * std::cos(angle)});
  }
  c.draw(star, gradient(tone(0xfff0b4), tone(0xdb9c2c), -18, 18), 1.6f);
  shine(c, {{-20, -6}, {-15, -15}, {-6, -20}}, 3);
}

void essence(Canvas& c) {  // light that turns in a pearl
  c.paint([](Vec2 p) { return disc(p, {0, 0}, 25); }, tone(0xffd45a, 0.55f), 14);
  c.draw(Path::oval({0, 0}, {21, 21}), shiny(tone(0xf0a53a), -22, 26), 2.2f);
  c.stroke(line({{-13, 6}, {-8, -8}, {5, -10}, {11, 0}, {5, 9}, {-3, 6}, {-2, 0}}), tapered(4.2f, 0.2f, 0.5f),
           tone(0xfff6d2));
  for (Vec2 m : {Vec2{-25, -16}, Vec2{24, -20}, Vec2{26, 14}}) {
    c.paint(Path{{m.x, m.y - 6}, {m.x + 2, m.y}, {m.x, m.y + 6}, {m.x - 2, m.y}}, tone(0xfff0b0));
    c.paint(Path{{m.x - 6, m.y}, {m.x, m.y - 2}, {m.x + 6, m.y}, {m.x, m.y + 2}}, tone(0xfff0b0));
  }
}

void phoenixEye(Canvas& c) {  // violet, with a golden iris and a lash like a flame
  c.draw(rounded({{-28, 5}, {-14, -10}, {4, -15}, {20, -11}, {29, -20}, {25, -2}, {12, 13}, {-8, 16}}),
         shiny(tone(0x9a5fc4), -18, 20), 2.2f);
  c.draw(Path::oval({1, 1}, {12, 12}), shiny(tone(0xf0b63c), -12, 16), 1.8f);
  c.paint(Path::oval({1, 1}, {3.6f, 9}), tone(0x2a1030));
  c.paint(Path::oval({-3, -4}, {2.6f, 2.6f}), tone(0xffffff, 0.9f));
  shine(c, {{-20, 1}, {-11, -7}, {-2, -10}}, 2.6f);
}

void pendant(Canvas& c) {  // a jade ring on a cord
  c.stroke(line({{-2, -28}, {0, -16}}), even(2), cord);
  c.outline(Path::oval({0, 0}, {12, 12}), even(13.5f), tone(0x16382a));
  c.outline(Path::oval({0, 0}, {12, 12}), even(10).trembling(0.1f), jade);
  c.stroke(Path::oval({0, 0}, {13.5f, 13.5f}, 190, 290), tapered(2.6f, 0.2f, 0.2f), tone(0xffffff, 0.65f));
  tassel(c, {0, 14}, 15);
}

void map(Canvas& c) {  // its folds, a river, the mark of a treasure
  c.draw({{-26, -17}, {-9, -22}, {9, -16}, {26, -21}, {26, 17}, {9, 22}, {-9, 16}, {-26, 21}},
         shiny(tone(0xe9d3a0), -24, 40), 2);
  for (float x : {-9.f, 9.f})
    c.stroke(Path{{x, x < 0 ? -21.f : -15.f}, {x, x < 0 ? 15.f : 21.f}}, even(1), tone(0x9a7c48));
  c.stroke(line({{-20, 10}, {-12, 2}, {-3, 6}, {6, -4}, {16, -6}}), even(2.2f).trembling(0.4f), tone(0x3c7a8c));
  c.write("×", {17, -8}, 15, silk);
}

void lantern(Canvas& c) {  // string, light, body with its ribs
  c.stroke(Path{{0, -30}, {0, -20}}, even(2), tone(0x4b2f1d));
  c.paint([](Vec2 p) { return disc(p, {0, -2}, 21); }, tone(0xffb050, 0.45f), 16);
  c.draw(
      rounded({{-9, -16}, {9, -16}, {22, -2}, {9, 12}, {-9, 12}, {-22, -2}}),
      [](Vec2 p) { return mix(tone(0xffb45a), tone(0xc22a14), length({p.x, p.y + 2}) / 19); }, 2);
  for (float w : {8.f, 16.f}) c.outline(Path::oval({0, -2}, {w, 14}), even(1).trembling(0.2f), tone(0x7a1a0c, 0.8f));
  for (float y : {-19.f, 11.f}) c.draw(Path::rectangle({-9, y, 18, 4.5f}), shiny(brass, y, y + 5), 1.2f);
  tassel(c, {0, 14}, 15);
}

void cracker(Canvas& c) {  // a string of them
  for (int i = 0; i < 5; ++i) {
    for (float s : {-1.f, 1.f}) {
      Vec2 m{s * 9, -17 + float(i) * 9.5f};
      c.draw({{m.x - s * 8, m.y + 5}, {m.x - s * 6, m.y - 1}, {m.x + s * 9, m.y - 6}, {m.x + s * 8, m.y + 1}},
             shiny(silk, m.y - 6, m.y + 6), 1.3f);
      c.paint([=](Vec2 p) { return disc(p, {m.x + s * 8, m.y - 2.5f}, 2); }, ink::lightGold);
    }
  }
  c.stroke(line({{0, -30}, {1, 0}, {0, 28}}), tapered(2, 1, 0.5f).trembling(0.2f), ink::lightGold);
}

void egg(Canvas& c) {
  c.draw(rounded({{0, -28}, {15, -13}, {20, 7}, {12, 24}, {-12, 24}, {-20, 7}, {-15, -13}}),
         shiny(tone(0xf0b53c), -28, 28), 2.2f);
  c.stroke(line({{-19, 3}, {-10, -4}, {0, 3}, {10, -4}, {19, 3}}), even(3).trembling(0.1f), silk);
  shine(c, {{-10, -9}, {-7, -17}, {-2, -21}}, 4);
}

void brokenEgg(Canvas& c) {  // light, the lower half, a piece of shell, sparkles
  c.paint([](Vec2 p) { return oval(p, {0, 0}, {17, 16}); }, tone(0xffe58a, 0.8f), 15);
  c.draw({{-20, 4}, {-12, 9}, {-7, 1}, {0, 8}, {7, 0}, {12, 8}, {20, 3}, {18, 16}, {10, 25}, {-10, 25}, {-18, 16}},
         shiny(tone(0xf0b53c), 0, 28), 2.2f);
  c.draw({{-24, -4}, {-17, -22}, {-6, -26}, {-8, -18}, {-13, -12}, {-11, -5}, {-18, -1}}, shiny(tone(0xf0b53c), -26, 0),
         1.8f);

  for (Vec2 m : {Vec2{4, -10}, Vec2{14, -18}}) {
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
}

void fan(Canvas& c) {  // of feathers
  for (int i = -3; i <= 3; ++i) {
    constexpr Vec2 handle{0, 12};
    float angle = float(i) * 0.27f;
    Vec2 out{std::sin(angle), -std::cos(angle)};
    Vec2 across{-out.y, out.x};
    auto at = [&](float along, float side) { return handle + out * along + across * side; };
    c.draw(rounded({at(4, -1.5f), at(22, -5), at(38, -4.5f), at(41, 0), at(38, 4.5f), at(22, 5), at(4, 1.5f)}),
           gradient(tone(0xffffff), tone(0xb9c4c6), -28, 14), 1.1f);
    c.stroke(Path{at(4, 0), at(36, 0)}, tapered(0.9f, 1, 0.4f), tone(0x7d8a8e));
  }
  c.stroke(Path{{0, 6}, {0, 29}}, even(6.5f), dark);
  c.stroke(Path{{0, 6}, {0, 29}}, even(4), leather);
}

void hourglass(Canvas& c) {  // glass, sand, its two ends
  c.draw({{-13, -20}, {13, -20}, {3, 0}, {13, 20}, {-13, 20}, {-3, 0}}, tone(0xe2eef0, 0.85f), 1.8f);
  c.paint(Path{{-8, -11}, {8, -11}, {2, 0}, {-2, 0}}, tone(0xe0a83c));
  c.paint(Path{{-10, 18}, {0, 7}, {10, 18}}, tone(0xe0a83c));
  for (float y : {-27.f, 20.f}) c.draw(Path::rectangle({-18, y, 36, 7}), shiny(timber, y, y + 8), 1.8f);
}

void dice(Canvas& c) {
  c.draw(rounded({{-21, -21}, {21, -21}, {21, 21}, {-21, 21}}), gradient(tone(0xffffff), tone(0xd2c8b4), -22, 24),
         2.2f);
  for (Vec2 m : {Vec2{-9, -9}, Vec2{9, -9}, Vec2{0, 0}, Vec2{-9, 9}, Vec2{9, 9}})
    c.paint([=](Vec2 p) { return disc(p, m, 4); }, silk);
}

constexpr Thing kThings[] = {{"gold", gold},
                             {"silver", silver},
                             {"coins", coins},
                             {"wood", wood},
                             {"iron", iron},
                             {"steel", steel},
                             {"ironBar", ironBar},
                             {"filings", filings},
                             {"stone", stone},
                             {"grain", grain},
                             {"chest", chest},
                             {"bronzeChest", bronzeChest},
                             {"silverChest", silverChest},
                             {"goldChest", goldChest},
                             {"openChest", openChest},
                             {"emptyChest", emptyChest},
                             {"bag", bag},
                             {"pouch", pouch},
                             {"gift", gift},
                             {"redPacket", redPacket},
                             {"scroll", scrollThing},
                             {"book", book},
                             {"letter", letter},
                             {"sealStone", sealStone},
                             {"token", token},
                             {"redToken", redToken},
                             {"jadeToken", jadeToken},
                             {"key", key},
                             {"flask", flask},
                             {"jar", jar},
                             {"cup", cup},
                             {"pill", pill},
                             {"gem", gem},
                             {"pearl", pearl},
                             {"gateStone", gateStone},
                             {"peach", peach},
                             {"redBeans", redBeans},
                             {"horn", horn},
                             {"crystals", crystals},
                             {"emberStone", emberStone},
                             {"starJade", starJade},
                             {"essence", essence},
                             {"phoenixEye", phoenixEye},
                             {"pendant", pendant},
                             {"map", map},
                             {"lantern", lantern},
                             {"cracker", cracker},
                             {"egg", egg},
                             {"brokenEgg", brokenEgg},
                             {"fan", fan},
                             {"hourglass", hourglass},
                             {"dice", dice}};

constexpr Look kLooks[] = {{"load", load, "THING pair pile smallSack sack largeSack cart"}};

}  // namespace

std::span<const Thing> goods() { return kThings; }
std::span<const Look> goodsLooks() { return kLooks; }

}  // namespace paint
