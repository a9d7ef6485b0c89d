// The buildings of the home city by their type, and what stands on the world map.
#include "platform/scene/paint/look.h"
#include "platform/scene/paint/scenery.h"

namespace paint {

namespace {

using namespace town;

// Everything stands with the middle of its foot on (0, 0) and fits into 190 x 170.

// Small enough to be hidden by the flag that waves over it in the city.
void cityFlag(Canvas& c, Vec2 at, float height, Tone colour = ink::red) {
  constexpr float size = 0.7f;
  Canvas in = c.placed(at, size);
  flag(in, {}, height / size, colour);
}

void palace(Canvas& c) {
  terrace(c, {0, 0}, 92, 18);
  hall(c, {0, -16}, 72, 36, 5);
  roof(c, {0, -50}, 90, 33, goldTiles, ink::lightGold);
  hall(c, {0, -80}, 42, 17, 3);
  roof(c, {0, -95}, 58, 32, goldTiles, ink::lightGold);
  for (float x : {-80.f, 80.f}) {
    c.draw(Path::rectangle({x - 4, -24, 8, 8}), shaded(stone, -24, -14), 1.1f);
    c.draw(rounded({{x - 6, -24}, {x - 5, -35}, {x, -39}, {x + 5, -35}, {x + 6, -24}}), shaded(stone, -40, -22), 1.2f);
  }
}

void mint(Canvas& c) {
  terrace(c, {0, 0}, 60, 9);
  c.draw(Path::rectangle({30, -78, 13, 50}), shaded(tone(0x9a6a54), -80, -26), 1.5f);  // chimney
  for (int i = 0; i < 3; ++i) {
    c.paint([=](Vec2 p) { return disc(p, {40 + float(i) * 7, -88 - float(i) * 11}, 6 + float(i) * 2.5f); },
            tone(0xe8e0d0, 0.5f - 0.12f * float(i)), 8);
  }

  hall(c, {0, -8}, 44, 30, 3);
  roof(c, {0, -36}, 60, 28, slate, plainTrim);

  for (Vec2 m : {Vec2{-48, -6}, Vec2{-38, -3}, Vec2{-43, -13}}) {
    c.draw(Path::oval(m, {7, 7}), shaded(tone(0xe0b04a), m.y - 7, m.y + 7), 1.2f);
    c.paint(Path::rectangle({m.x - 1.8f, m.y - 1.8f, 3.6f, 3.6f}), ink::black);
  }
  drawThing(c, "silver", {46, -9}, 26);
}

// A patch of earth, for what has no terrace.
void ground(Canvas& c, Tone earth) {
  c.paint(
      {-80, -46, 160, 60},
      [](Vec2 p) { return oval(p, {0, -14}, {66, 25}) + 5 * (clouds(p.x * 0.07f, p.y * 0.1f, 3) - 0.45f); },
      [=](Vec2 p, float d) {
        Tone colour = lit(mix(paler(earth, 0.12f), lit(earth, 0.8f), (p.y + 40) / 50),
                          0.86f + 0.28f * clouds(p.x * 0.12f, p.y * 0.12f, 3));
        return faded(colour, smoothstep(0, 9, -d));
      });
}

void mine(Canvas& c, Tone rock) {
  ground(c, tone(0xa08a66));
  c.draw(rounded({{-52, -6}, {-44, -34}, {-22, -62}, {4, -70}, {30, -50}, {50, -12}, {44, -2}, {-46, -2}}),
         shaded(rock, -70, 4), 1.8f);
  for (auto& crack : {line({{-22, -60}, {-16, -40}, {-30, -20}}), line({{5, -68}, {14, -48}, {34, -34}}),
                      line({{-42, -30}, {-34, -16}})})
    c.stroke(crack, tapered(1.8f, 0.9f, 0.2f).trembling(0.4f), tone(0x3a342e));
  c.draw(rounded({{-14, 0}, {-15, -20}, {0, -33}, {15, -20}, {14, 0}}), tone(0x1c1410), 1.6f);
  for (float x : {-14.f, 14.f}) c.draw(Path::rectangle({x - 2.5f, -26, 5, 26}), shaded(timber, -26, 0), 1.1f);
  c.draw(Path::rectangle({-20, -32, 40, 5.5f}), shaded(timber, -32, -24), 1.2f);
}

void ironMine(Canvas& c) {
  mine(c, tone(0x8f5f48));  // rusty: silver is found in pale rock
  drawThing(c, "iron", {42, -7}, 30);
  drawThing(c, "iron", {-38, -5}, 24);
}

void woodCamp(Canvas& c) {
  ground(c, tone(0x8f9a5c));
  for (Vec2 p : {Vec2{-40, -26}, Vec2{-14, -34}, Vec2{14, -33}, Vec2{42, -24}, Vec2{-52, -10}}) pine(c, p, 1.55f);
  cottage(c, {26, -4}, 0.9f, brownTiles);
  for (Vec2 p : {Vec2{-28, -3}, Vec2{-8, 1}}) drawThing(c, "wood", {p.x, p.y - 7}, 28);
}

void quarry(Canvas& c) {
  ground(c, tone(0xb5a688));
  c.draw(
      Path{
          {-56, -4}, {-50, -36}, {-30, -38}, {-28, -56}, {6, -58}, {8, -40}, {34, -38}, {36, -20}, {54, -18}, {56, -2}},
      shaded(tone(0xc2b8a4), -60, 4), 1.7f);
  for (auto& edge : {Path{{-50, -20}, {8, -20}}, Path{{-29, -38}, {8, -39}}, Path{{8, -38}, {8, -4}},
                     Path{{36, -20}, {36, -4}}, Path{{-20, -38}, {-20, -21}}, Path{{-6, -20}, {-6, -4}}})
    c.stroke(edge, tapered(1.4f, 0.8f, 0.8f).trembling(0.3f), tone(0x6a6050));
  drawThing(c, "stone", {-34, -4}, 26);
  drawThing(c, "stone", {24, 0}, 30);
  drawThing(c, "hammer", {0, -3}, 24);
}

void farm(Canvas& c) {
  ground(c, tone(0xb9a85c));
  for (int column = 0; column < 3; ++column) {
    for (int row = 0; row < 2; ++row) {
      Vec2 corner{-52 + float(column) * 36 - float(row) * 8, -34 + float(row) * 18};
      Tone crop = (column + row) % 2 ? tone(0xe0b448) : tone(0x8aa94e);
      c.draw(
          Path{{corner.x, corner.y},
               {corner.x + 32, corner.y},
               {corner.x + 26, corner.y + 15},
               {corner.x - 8, corner.y + 15}},
          [=](Vec2 p) { return lit(crop, 0.92f + 0.2f * std::sin((p.x + p.y * 0.45f) * 1.5f)); }, 1.3f, tone(0x5a4a20));
    }
  }

  cottage(c, {40, -28}, 0.72f, tone(0xb88a44));
  drawThing(c, "grain", {-30, -8}, 26);
  drawThing(c, "grain", {14, -4}, 24);
}

void granary(Canvas& c) {
  for (Vec2 at : {Vec2{-40, -22}, Vec2{40, -22}, Vec2{0, 0}}) {
    terrace(c, at, 34, 6);
    c.draw(
        Path{{at.x - 26, at.y - 43}, {at.x + 26, at.y - 43}, {at.x + 28, at.y - 5}, {at.x - 28, at.y - 5}},
        [=](Vec2 p) { return lit(tone(0xecd8a8), 1.02f - 0.45f * smoothstep(-0.3f, 1, (p.x - at.x) / 28)); }, 1.5f);
    for (int i = 0; i < 3; ++i) {
      c.stroke(line({{at.x - 27, at.y - 14 - float(i) * 10},
                     {at.x, at.y - 12.5f - float(i) * 10},
                     {at.x + 27, at.y - 14 - float(i) * 10}}),
               even(1.8f).trembling(0.1f), tone(0x7b5a30));
    }
    roof(c, {at.x, at.y - 40}, 38, 30, tone(0xb08040), tone(0x8a6230));
    c.draw(Path::rectangle({at.x - 5.5f, at.y - 20, 11, 15}), tone(0x5a3418), 1.1f);
  }
}

void academy(Canvas& c) {
  terrace(c, {0, 0}, 60, 13);
  float y = -11, half = 44;
  for (int storey = 0; storey < 3; ++storey) {
    hall(c, {0, y}, half, storey ? 15 : 28, storey < 2 ? 3 : 1);
    y -= storey ? 13 : 26;
    roof(c, {0, y}, half + 17, 20, jadeTiles);
    y -= 17;
    half *= 0.74f;
  }
  c.stroke(Path{{0, y + 2}, {0, y - 14}}, tapered(4, 1, 0.2f), ink::gold);
  c.draw(Path::oval({0, y - 3}, {3.4f, 3.4f}), ink::lightGold, 1);
}

void barracks(Canvas& c) {
  cityFlag(c, {44, -20}, 86);
  terrace(c, {0, 0}, 78, 11);
  hall(c, {0, -9}, 58, 33, 3);
  roof(c, {0, -40}, 78, 36, slate, plainTrim);
  cityFlag(c, {-78, 0}, 82);
  for (int i = 0; i < 4; ++i) {
    float x = -66 + float(i) * 5.5f;
    c.stroke(Path{{x, 2}, {x + 5, -40}}, even(2.2f), tone(0x4b2f1d));
    c.draw(Path{{x + 3, -40}, {x + 5.4f, -48}, {x + 7.4f, -40}}, tone(0xc6d0d5), 0.9f);
  }
  drawThing(c, "shield", {55, -14}, 26);
}

void drillGround(Canvas& c) {
  ground(c, tone(0xd2ba86));
  palisade(c, {-62, -34}, {62, -34}, 20);

  c.draw(Path{{-24, -28}, {24, -28}, {28, -16}, {-28, -16}}, shaded(timber, -28, -12), 1.4f);  // platform
  hall(c, {0, -27}, 18, 19, 1);
  roof(c, {0, -44}, 31, 20, redTiles);
  cityFlag(c, {-46, -20}, 52);
  cityFlag(c, {36, -20}, 52, ink::azure);

  for (Vec2 m : {Vec2{-42, -12}, Vec2{45, -10}}) {  // targets
    c.stroke(Path{{m.x - 5, m.y + 14}, {m.x, m.y}, {m.x + 5, m.y + 14}}, even(2), tone(0x4b2f1d));
    for (auto [r, colour] : {std::pair{9.f, tone(0xf3e6c8)}, std::pair{6.f, ink::red}, std::pair{2.6f, ink::lightGold}})
      c.draw(Path::oval({m.x, m.y - 4}, {r, r}), colour, 1);
  }
  drawThing(c, "swords", {2, -4}, 20);
}

void workshop(Canvas& c) {
  terrace(c, {0, 0}, 62, 9);
  hall(c, {-8, -8}, 42, 30, 3, timber);
  roof(c, {-8, -36}, 58, 27, brownTiles, plainTrim);
  drawThing(c, "wheel", {40, -22}, 48);
  drawThing(c, "hammer", {-50, -12}, 26);
  drawThing(c, "wood", {10, -2}, 20);
}

// Whether a place lies between the stones of a wall. They are twice as wide as high, and each course is shifted by half
// a stone.
bool isJoint(Vec2 p, float stoneHeight) {
  p = p + Vec2{600, 600};  // so that fmod() isn't below 0
  const bool isShifted = int(p.y / stoneHeight) & 1;
  const float along = p.x + (isShifted ? stoneHeight : 0);
  return std::fmod(p.y, stoneHeight) < 1 || std::fmod(along, 2 * stoneHeight) < 0.9f;
}

void fortress(Canvas& c) {
  terrace(c, {0, 0}, 84, 8);
  c.draw(
      Path{{-74, -52}, {74, -52}, {80, -6}, {-80, -6}},
      [](Vec2 p) { return lit(mix(tone(0xcfc4ac), tone(0x8f8570), (p.y + 52) / 46), isJoint(p, 8) ? 0.78f : 1); },
      1.8f);
  for (int i = 0; i < 10; ++i) c.draw(Path::rectangle({-73 + float(i) * 15, -60, 9, 9}), tone(0xd6cbb2), 1.3f);
  c.draw(rounded({{-13, -6}, {-14, -26}, {0, -38}, {14, -26}, {13, -6}}), tone(0x20130d), 1.5f);
  hall(c, {0, -54}, 36, 22, 3);
  roof(c, {0, -74}, 52, 28, slate, ink::gold);
  cityFlag(c, {-64, -56}, 44);
  cityFlag(c, {50, -56}, 44);
}

// Two storeys, with a board over the door. The emblem tells what the house is for.
void mansion(Canvas& c, Tone tiles, std::string_view emblem) {
  terrace(c, {0, 0}, 72, 12);
  hall(c, {0, -10}, 54, 32, 5);
  roof(c, {0, -40}, 72, 31, tiles);
  hall(c, {0, -68}, 22, 12, 1);
  roof(c, {0, -78}, 34, 20, tiles);
  c.draw(Path::rectangle({-13, -52, 26, 12}), shaded(tone(0x26435c), -52, -38), 1.2f);
  drawThing(c, emblem, {0, -46}, 12);
  drawThing(c, emblem, {-60, -18}, 30);
}

void generals(Canvas& c) { mansion(c, redTiles, "swords"); }

void forge(Canvas& c) {
  terrace(c, {0, 0}, 66, 9);
  c.draw(rounded({{18, -8}, {22, -50}, {30, -78}, {46, -78}, {54, -50}, {58, -8}}), shaded(tone(0x8a5a48), -78, 0),
         1.7f);
  c.paint([](Vec2 p) { return oval(p, {38, -80}, {13, 10}); }, tone(0xff9a3a, 0.8f), 12);
  drawThing(c, "fire", {38, -16}, 26);
  hall(c, {-20, -8}, 36, 29, 3, timber);
  roof(c, {-20, -35}, 50, 27, slate, plainTrim);
  drawThing(c, "armour", {-58, -15}, 28);
  drawThing(c, "hammer", {8, -8}, 24);
}

void advisers(Canvas& c) {  // an eight-sided pavilion
  terrace(c, {0, 0}, 58, 14);
  hall(c, {0, -12}, 38, 30, 3, ink::azure);
  roof(c, {0, -40}, 56, 24, tone(0x4a7f94));
  hall(c, {0, -62}, 20, 12, 1, ink::azure);
  roof(c, {0, -72}, 34, 27, tone(0x4a7f94));

  Vec2 m{0, -29};  // of yin and yang on its front
  c.draw(Path::oval(m, {11, 11}), tone(0xf7eed8), 1.3f);
  c.paint(Path::oval(m, {9, 9}, 90, 270), ink::black);
  c.paint([=](Vec2 p) { return disc(p, {m.x, m.y - 4.5f}, 4.5f); }, ink::black);
  c.paint([=](Vec2 p) { return disc(p, {m.x, m.y + 4.5f}, 4.5f); }, tone(0xf7eed8));
  drawThing(c, "fan", {-50, -16}, 28);
}

void arena(Canvas& c) {
  terrace(c, {0, 0}, 80, 6);
  c.draw(Path::oval({0, -24}, {76, 27}), shaded(tone(0xa8442c), -50, 10), 1.8f);
  c.draw(Path::oval({0, -28}, {66, 20}), shaded(tone(0xe9d3a0), -50, 0), 1.4f);
  c.outline(Path::oval({0, -28}, {42, 12}), even(1.8f).trembling(0.3f), faded(ink::red, 0.7f));
  for (float x : {-66.f, -38.f, 30.f, 50.f})
    cityFlag(c, {x, -36 + std::fabs(x) * 0.12f}, 44, x < 0 ? ink::red : ink::azure);
  drawThing(c, "swords", {0, -32}, 44);
}

void legionHall(Canvas& c) {
  terrace(c, {0, 0}, 88, 14);
  hall(c, {0, -12}, 68, 32, 5);
  roof(c, {0, -42}, 86, 30, jadeTiles, ink::lightGold);
  hall(c, {0, -68}, 50, 15, 5);
  roof(c, {0, -81}, 64, 26, jadeTiles, ink::lightGold);
  drawThing(c, "drum", {-72, -16}, 30);
  cityFlag(c, {72, 0}, 92);
  for (float x : {-6.f, 6.f}) c.stroke(Path{{44 + x * 0.5f, -8}, {44 + x, 4}}, even(2.4f), ink::black);
  c.draw(Path{{34, -16}, {54, -16}, {49, -7}, {39, -7}}, shaded(tone(0x8a6a3a), -16, -6), 1.3f);  // a bowl of fire
  c.paint(Path::oval({44, -16}, {9, 2.6f}), tone(0xf08a30));
}

void office(Canvas& c) { mansion(c, slate, "scroll"); }

void statue(Canvas& c) {
  terrace(c, {0, 0}, 40, 10);
  constexpr Tone bronze = tone(0x7fa08a);
  c.draw(Path{{-20, -34}, {20, -34}, {24, -9}, {-24, -9}}, shaded(stone, -34, -4), 1.6f);
  c.draw(rounded({{-12, -84}, {12, -84}, {20, -60}, {22, -34}, {-22, -34}, {-20, -60}}), shaded(bronze, -86, -30),
         1.7f);
  for (float x : {-6.f, 1.f, 8.f})
    c.stroke(line({{x, -74}, {x * 1.3f, -54}, {x * 1.6f, -36}}), tapered(1.5f, 0.5f, 0.9f).trembling(0.2f),
             lit(bronze, 0.45f));
  c.draw(Path::oval({0, -94}, {9.5f, 11}), shaded(bronze, -106, -84), 1.5f);
  c.draw(Path::rectangle({-14, -110, 28, 5}), shaded(bronze, -112, -102), 1.3f);
  c.draw(Path::rectangle({-7, -106, 14, 8}), shaded(bronze, -106, -96), 1.2f);
  c.stroke(Path{{19, -36}, {19, -88}}, tapered(3.4f, 1, 0.3f), lit(bronze, 0.5f));
}

void institute(Canvas& c) {
  mansion(c, tone(0x5a4a78), "map");
  drawThing(c, "wheel", {58, -22}, 40);
}

void boat(Canvas& c) {
  c.paint({-90, -16, 180, 32}, [](Vec2 p) { return oval(p, {0, 0}, {70, 10}); }, tone(0x1e4a52, 0.5f), 8);
  c.stroke(Path{{-4, -20}, {-4, -104}}, tapered(4.4f, 1, 0.7f), tone(0x4b2f1d));
  c.draw(rounded({{0, -98}, {30, -92}, {44, -60}, {38, -34}, {0, -30}, {8, -64}}), shaded(tone(0xe7cf9a), -98, -20),
         1.7f);
  for (int i = 0; i < 5; ++i) {
    c.stroke(line({{4, -88 + float(i) * 12}, {24, -90 + float(i) * 13}, {42 - float(i & 1) * 3, -74 + float(i) * 9}}),
             tapered(1.4f, 0.8f, 0.8f).trembling(0.1f), tone(0x8a6230));
  }

  c.draw(rounded({{-68, -30}, {-48, -20}, {44, -20}, {70, -36}, {58, -4}, {36, 4}, {-40, 4}, {-58, -8}}),
         shaded(tone(0x8c4a26), -34, 8), 1.8f);
  c.stroke(line({{-60, -18}, {-40, -10}, {40, -10}, {64, -24}}), even(2.4f).trembling(0.1f), ink::gold);

  Canvas cabin = c.placed({-32, -19}, 0.55f);
  hall(cabin, {0, 0}, 26, 24, 3);
  roof(cabin, {0, -22}, 36, 18, slate);
}

void shipyard(Canvas& c) {
  c.paint({-90, -30, 180, 44}, [](Vec2 p) { return oval(p, {0, -4}, {80, 16}); }, tone(0x3f7f88, 0.75f), 10);
  for (float x : {-60.f, -30.f, 0.f, 30.f, 60.f})
    c.draw(Path::rectangle({x - 2.5f, -24, 5, 26}), shaded(timber, -24, 4), 1.1f);
  c.draw(Path{{-70, -30}, {66, -30}, {74, -18}, {-78, -18}}, shaded(timber, -32, -12), 1.5f);
  hall(c, {-26, -28}, 30, 24, 3, timber);
  roof(c, {-26, -50}, 44, 24, slate);
  Canvas ship = c.placed({40, -12}, 0.55f);
  boat(ship);
}

void emptySite(Canvas& c) {
  ground(c, tone(0xb79f6c));
  for (Vec2 p : {Vec2{-40, -22}, Vec2{40, -22}, Vec2{-48, -6}, Vec2{48, -6}})
    c.draw(Path::rectangle({p.x - 1.8f, p.y - 13, 3.6f, 13}), shaded(timber, p.y - 13, p.y), 1);
  for (auto& rope : {Path{{-40, -30}, {40, -30}}, Path{{-48, -14}, {48, -14}}, Path{{-40, -30}, {-48, -14}},
                     Path{{40, -30}, {48, -14}}})
    c.stroke(rope, tapered(1, 0.8f, 0.8f).trembling(0.1f), tone(0xe9d9b0));
}

// A building's type is its place in this list.
constexpr void (*kByType[])(Canvas&) = {emptySite, palace,   mint,      ironMine, woodCamp,    quarry,
                                        farm,      granary,  academy,   barracks, drillGround, workshop,
                                        fortress,  generals, forge,     advisers, arena,       legionHall,
                                        office,    statue,   institute, shipyard, boat};

void building(Canvas& c, const Options& o) {
  size_t type = size_t(std::clamp(o.number(), 0, int(std::size(kByType)) - 1));
  if (o.has("icon")) {
    Vec2 m = o.centre();
    c.paint([=](Vec2 p) { return box(p, m, m, 5); },
            [=](Vec2 p) {
              return lit(mix(tone(0xd8c48f), tone(0x6f7a4c), p.y / o.h()),
                         0.9f + 0.2f * clouds(p.x * 0.07f, p.y * 0.07f, 3));
            });
  }

  bool isLow = type == 0 || (type > 2 && type < 7);  // an empty site, a mine, woods, a quarry or a farm
  Size room = isLow ? Size{146, 104} : Size{192, 152};
  float k = std::min(o.w() / room.width, o.h() / room.height);
  Canvas in = c.placed({o.w() / 2, o.h() - (o.has("icon") ? 22.f : 14.f) * k}, k);
  kByType[type](in);
}

// A house that tells by its emblem what it is for: "house coins yellow".
void house(Canvas& c, const Options& o) {
  float k = std::min(o.w() / 170, o.h() / 120);
  Canvas in = c.placed({o.w() / 2, o.h() - 14 * k}, k);
  mansion(in, o.tone(slate), o.word(0));
}

// A camp for a legion behind its fence. A high picture leaves room between the tents for what is built there; a low one
// has the commander's in its middle.
void campGround(Canvas& c, const Options& o) {
  lookNamed("battlefield")->paint(c, o);
  float w = o.w();
  float h = o.h();
  float top = h * 0.3f;
  float gate = w * 0.09f;

  for (float s : {-1.f, 1.f}) {
    palisade(c, {w / 2 + s * gate, top}, {w / 2 + s * w * 0.5f, top + 14}, 34);
    flag(c, {w / 2 + s * gate, top + 4}, 84, ink::red);
  }

  auto tent = [&](float x, float foot, float size) {
    c.shadow({x + size * 0.04f, foot}, {size * 0.54f, size * 0.1f}, 0.4f);
    drawThing(c, "tent", {x, foot - size * 0.37f}, size);
  };

  if (h > w) {  // two rows of tents that lead to the front
    for (int row = 0; row < 4; ++row) {
      float nearness = float(row) / 3;  // 1 in front
      for (float s : {-1.f, 1.f}) {
        tent(w / 2 + s * w * (0.35f + 0.13f * nearness),
             top + h * (0.07f + 0.56f * nearness * (0.6f + 0.4f * nearness)), 70 + 70 * nearness);
      }
    }
    return;
  }

  for (auto [x, foot, size] : {std::array{0.15f, 0.48f, 0.22f},
                               {0.31f, 0.5f, 0.24f},
                               {0.44f, 0.53f, 0.26f},
                               {0.22f, 0.66f, 0.34f},
                               {0.39f, 0.74f, 0.4f}})
    for (float s : {-1.f, 1.f}) tent(w / 2 + s * w * x, h * foot, h * size);

  for (float s : {-1.f, 1.f}) flag(c, {w / 2 + s * h * 0.3f, h * 0.67f}, h * 0.44f, ink::red);
  tent(w / 2, h * 0.7f, h * 0.56f);
}

// ---- World map

void cityWall(Canvas& c, float half, float height) {
  c.shadow({4, 0}, {half * 1.15f, 12}, 0.45f);
  c.draw(
      Path{{-half + 5, -height}, {half - 5, -height}, {half, 0}, {-half, 0}},
      [=](Vec2 p) {
        return lit(mix(tone(0xd6cbb2), tone(0x857a64), (p.y + height) / height), isJoint(p, 7) ? 0.8f : 1);
      },
      1.7f);

  // battlements and the gate
  int teeth = int(half * 2 / 13);
  for (int i = 0; i < teeth; ++i) {
    float x = -half + 6 + float(i) * (2 * half - 20) / float(teeth - 1);
    c.draw(Path::rectangle({x, -height - 6, 8, 7}), tone(0xdbd0b8), 1.1f);
  }
  c.draw(rounded({{-9, 0}, {-10, -height * 0.5f}, {0, -height * 0.8f}, {10, -height * 0.5f}, {9, 0}}), tone(0x20130d),
         1.3f);
}

// A player's city: 51 is its ruins, and from 52 on a higher number is a grander city; the style sheet also counts these
// from 1. From 100, 200 and 300 on it is the same among clouds, in snow or lit by lanterns.
void worldCity(Canvas& c, const Options& o) {
  constexpr int ruins = 51, perLook = 100;
  enum { CLOUDS = 1, SNOW, LANTERNS };
  int number = o.number(1) % perLook;
  int look = o.number(1) / perLook;
  int level = std::clamp(number > ruins ? number - ruins : number, 1, 10);
  float k = std::min(o.w() / 190, o.h() / 160);
  Canvas in = c.placed({o.w() / 2, o.h() - 14 * k}, k);

  if (number == ruins) {  // broken walls, charred beams, fires
    in.shadow({0, 0}, {80, 14}, 0.45f);
    in.draw(Path{{-78, 0},
                 {-74, -30},
                 {-58, -26},
                 {-48, -44},
                 {-30, -20},
                 {-8, -34},
                 {4, -14},
                 {26, -40},
                 {46, -22},
                 {60, -34},
                 {78, 0}},
            shaded(tone(0x8a7600), -44, 4), 1.8f);
    for (float x : {-50.f, 6.f, 44.f})
      in.stroke(Path{{x, -6}, {x + 10, -58}}, tapered(6, 1, 0.7f).trembling(0.3f), tone(0x2a1a12));
    drawThing(in, "fire", {-26, -26}, 38);
    drawThing(in, "fire", {28, -20}, 30);
    return;
  }

  constexpr Tone roofs[] = {brownTiles, slate, jadeTiles, ink::red, goldTiles};
  Tone tiles = look == SNOW ? tone(0xe4ecf4) : roofs[std::min(level / 2, 4)];
  float half = 58 + float(level) * 2.8f;

  // houses and the palace, behind the wall
  if (level > 2) {
    for (float x : {-0.62f, 0.62f}) cottage(in, {half * x, -34}, 1.15f, tiles);
  }
  hall(in, {0, -34}, 26 + float(level), 26, 3);
  roof(in, {0, -58}, 42 + float(level) * 1.4f, 24, tiles);
  if (level > 4) {
    hall(in, {0, -78}, 18, 11, 1);
    roof(in, {0, -87}, 30, 20, tiles);
  }

  cityWall(in, half, 34);
  if (level > 1) {
    for (float x : {-1.f, 1.f}) {
      in.draw(Path::rectangle({x * (half - 8) - 9, -48, 18, 48}), shaded(tone(0xcfc4ac), -50, 4), 1.5f);
      roof(in, {x * (half - 8), -46}, 16, 14, tiles);
    }
  }

  if (level > 5) {
    flag(in, {-half + 10, -58}, 30, ink::red);
    flag(in, {half - 12, -58}, 30, ink::red);
  }

  if (look == CLOUDS) {
    for (int i = 0; i < 9; ++i) {
      Vec2 at{half * (float(i) / 4 - 1) * 1.1f, i % 2 == 0 ? -4.f : -13.f};
      in.paint([=](Vec2 p) { return disc(p, at, 15); }, gradient(tone(0xffffff), tone(0xf2c9c4), at.y - 15, at.y + 15));
    }
  }
  if (look == LANTERNS)
    for (float x : {-0.75f, -0.28f, 0.28f, 0.75f}) drawThing(in, "lantern", {half * x, -24}, 30);
}

// A great city that nobody founded: towns, lord cities, capitals.
void stronghold(Canvas& c, const Options& o) {
  int kind = o.number(1);
  float k = std::min(o.w() / 230, o.h() / 190);
  bool isCamp = o.has("camp");  // low: it stands in the middle of the picture, as the light over it does
  Canvas in = c.placed({o.w() / 2, o.h() - (isCamp ? 50.f : 14.f) * k}, k);

  constexpr Tone roofs[] = {slate, jadeTiles, redTiles, goldTiles, tone(0x4a7f94), tone(0x6a4f86)};
  Tone tiles = roofs[size_t(kind) % std::size(roofs)];

  if (isCamp) {  // three tents within a fence
    palisade(in, {-90, -44}, {90, -44}, 26);
    for (Vec2 p : {Vec2{-48, -26}, Vec2{48, -26}, Vec2{0, -14}}) {
      in.draw(Path{{p.x, p.y - 52}, {p.x + 34, p.y}, {p.x - 34, p.y}}, shaded(tone(0xe2cfa0), p.y - 52, p.y + 20),
              1.7f);
      in.draw(Path{{p.x, p.y - 30}, {p.x + 9, p.y}, {p.x - 9, p.y}}, tone(0x3a2015), 1.2f);
      in.draw(Path{{p.x, p.y - 52}, {p.x + 9, p.y - 38}, {p.x - 9, p.y - 38}}, shaded(ink::red, p.y - 54, p.y - 36),
              1.1f);
    }
    palisade(in, {-100, 0}, {-22, 0}, 22);
    palisade(in, {22, 0}, {100, 0}, 22);
    flag(in, {-22, 0}, 66, ink::red);
    flag(in, {22, 0}, 66, ink::red);
    return;
  }

  for (float x : {-74.f, 74.f}) cottage(in, {x, -46}, 1.2f, tiles);
  for (float x : {-40.f, 40.f}) cottage(in, {x, -54}, 1.3f, tiles);
  hall(in, {0, -44}, 44, 28, 5);
  roof(in, {0, -70}, 62, 28, tiles, ink::lightGold);
  hall(in, {0, -96}, 28, 14, 3);
  roof(in, {0, -108}, 42, 24, tiles, ink::lightGold);
  if (kind % 3 == 0) {
    hall(in, {0, -130}, 14, 9, 1);
    roof(in, {0, -137}, 25, 18, tiles, ink::lightGold);
  }

  cityWall(in, 104, 42);
  for (float x : {-94.f, -48.f, 48.f, 94.f}) {
    in.draw(Path::rectangle({x - 10, -54, 20, 54}), shaded(tone(0xcfc4ac), -54, 4), 1.5f);
    roof(in, {x, -52}, 18, 15, tiles);
  }
  flag(in, {-94, -66}, 34, ink::red);
  flag(in, {94, -66}, 34, ink::red);
}

// A resource point of the world: silver, iron, wood, stone, food.
void resource(Canvas& c, const Options& o) {
  float k = std::min(o.w() / 150, o.h() / 110);
  Canvas in = c.placed({o.w() / 2, o.h() - 12 * k}, k);
  switch ((o.number(1) - 1) % 5) {
    case 0:
      mine(in, tone(0xb4bec6));
      for (Vec2 p : {Vec2{40, -8}, Vec2{-38, -6}, Vec2{20, 2}}) drawThing(in, "silver", p, 30);
      break;
    case 1:
      ironMine(in);
      break;
    case 2:
      woodCamp(in);
      break;
    case 3:
      quarry(in);
      break;
    default:
      farm(in);
  }
}

// What grows on empty ground. BlankConfig lists the kinds of each season: 1 to 5 in spring and summer, 4, 5 and 10 to
// 12 in autumn, 8, 9 and 13 to 15 in winter. 0 is grass.
void decoration(Canvas& c, const Options& o) {
  constexpr int beyondTheWorld = 99;
  int kind = o.number();
  float k = o.w() / 130;
  Canvas in = c.placed({o.w() / 2, o.h() * 0.7f}, k);
  constexpr Tone spring = tone(0x6f9a58);
  constexpr Tone autumn = tone(0xc8772f);
  constexpr Tone red = tone(0xb24a2a);
  constexpr Tone snowy = tone(0xdfe8ea);

  if (kind == beyondTheWorld) {  // clouds without a rim, as each runs into the next
    for (int i = 0; i < 7; ++i) {
      Vec2 p{(chance(i, 1) - 0.5f) * 44, (chance(i, 2) - 0.5f) * 20 - o.h() * 0.2f / k};
      in.paint([=](Vec2 q) { return oval(q, p, {24, 10}); }, tone(0xf3ecd8, 0.75f), 16);
    }
    return;
  }
  if (kind == 0) {
    for (int i = 0; i < 9; ++i) {
      Vec2 p{(chance(i, 3) - 0.5f) * 84, (chance(i, 4) - 0.5f) * 26};
      for (float s : {-2.6f, 0.f, 2.6f})
        in.stroke(Path{p, {p.x + s * 1.5f, p.y - 8}}, tapered(1.5f, 1, 0.2f), tone(0x5c7a38));
    }
    return;
  }

  const bool isRocky = kind % 5 == 3 || kind % 5 == 0;
  if (isRocky) {
    for (Vec2 p : {Vec2{-20, -6}, Vec2{14, 0}, Vec2{-2, 10}}) rock(in, p, kind > 7 ? 1.1f : 1.4f);
    pine(in, {26, 8}, 1.1f);
    return;
  }

  Tone leaves = spring;
  if (kind >= 10) leaves = kind & 1 ? autumn : red;
  if (kind == 8 || kind == 9 || kind >= 13) leaves = snowy;
  for (int i = 0; i < 5; ++i) {
    Vec2 p{(float(i) - 2) * 21 + 8 * (chance(i, kind) - 0.5f), (i & 1 ? -9.f : 8.f) + 6 * chance(i, kind + 9)};
    if (kind % 5 == 2) {
      pine(in, p, 1.15f);
    } else {
      tree(in, p, 1.2f + 0.3f * chance(i, kind + 3), leaves);
    }
  }
}

// Courses of hewn stone, with a coping on top.
void masonry(Canvas& c, const Options& o) {
  constexpr float stoneHeight = 30, stoneWidth = 64, coping = 16;
  c.wash([=](Vec2 p) {
    int course = int(std::floor(p.y / stoneHeight));
    float x = p.x + (course & 1 ? stoneWidth / 2 : 0);
    float y = p.y - float(course) * stoneHeight;
    int stone = int(std::floor(x / stoneWidth));
    x -= float(stone) * stoneWidth;
    float joint = std::min({x, stoneWidth - x, y, stoneHeight - y});
    float shade = 0.56f + 0.16f * chance(stone * 7 + 3, course * 13 + 5);
    Tone face = lit(tone(0xb09a78), shade + 0.24f * clouds(p.x * 0.07f, p.y * 0.07f, 3) + (y < 4 ? 0.08f : 0));
    return mix(tone(0x2a2119), face, smoothstep(0.4f, 2.2f, joint));
  });
  c.draw(Path::rectangle({0, 0, o.w(), coping}), shaded(tone(0xb7a484), -6, coping + 8), 2);
  c.outline(Path::rectangle({1, 1, o.w() - 2, o.h() - 2}), even(3), ink::black);
}

constexpr Look kLooks[] = {{"masonry", masonry},
                           {"building", building, "icon"},
                           {"house", house, "THING COLOUR"},
                           {"campGround", campGround, "MOOD"},
                           {"worldCity", worldCity},
                           {"stronghold", stronghold, "camp"},
                           {"resource", resource},
                           {"decoration", decoration}};

}  // namespace

std::span<const Look> buildingLooks() { return kLooks; }

}  // namespace paint
