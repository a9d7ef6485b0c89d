// Where something is going on: rooms and places that fill what a page leaves free. What matters stands around their
// middle, as a low page shows no more of them.
#include <array>

#include "platform/scene/paint/look.h"
#include "platform/scene/paint/scenery.h"

namespace paint {

namespace {

constexpr Tone kRedSilk = tone(0xa82c1e);
constexpr Tone kOldIron = tone(0x2a2a2c);
constexpr Tone kLanternLight = tone(0xffb050);

// The picture with its middle at (0, 0), 640 units wide. It reaches from y = top to y = bottom.
struct Stage {
  Canvas c;
  float top, bottom;

  Stage(Canvas& canvas, const Options& o)
      : c(canvas.placed(o.centre(), o.w() / 640)), top(c.area().y), bottom(top + c.area().height) {}
  void wash(float from, float to, const auto& colour) { c.wash({-320, from, 640, to - from}, colour); }
};

// A soft round light.
void glow(Canvas& c, Vec2 at, float reach, Tone colour) {
  constexpr auto everywhere = [](Vec2) { return -1.f; };
  c.paint({at.x - reach, at.y - reach, 2 * reach, 2 * reach}, everywhere, [=](Vec2 p) {
    float light = 1 - smoothstep(0, 1, length(p - at) / reach);
    return faded(colour, colour[3] * light * light);
  });
}

// Boards or slabs that run to a point at eye level. `from` is the y of their far end, `width` is how wide a
// board is halfway to the front.
void paintFloor(Stage& s, float from, Tone base, float width) {
  s.wash(from, s.bottom, [=, bottom = s.bottom](Vec2 p) {
    float t = (p.y - from) / (bottom - from);
    float across = p.x / (0.4f + t) / width + 50;  // in boards, of which the middle one is number 50
    float toSeam = std::fabs(across - std::round(across));
    float board = std::floor(across + 0.5f);
    Tone colour = lit(base, (0.85f + 0.25f * chance(int(board), 3)) * (1.15f - 0.5f * t) *
                                (0.9f + 0.2f * clouds(across * 2, p.y * 0.012f + board, 3)));
    return toSeam < 0.018f ? lit(colour, 0.5f) : colour;
  });
}

// A pole with a point of steel; `lean` is how far its end lies to the right of its foot.
void pike(Canvas& c, Vec2 at, float height, float lean = 0) {
  Vec2 end{at.x + lean, at.y - height};
  c.stroke(Path{at, end}, even(5), ink::black);
  c.stroke(Path{at, end}, even(3), town::timber);
  c.draw(Path{{end.x - 5, end.y + 2}, {end.x + lean * 0.15f, end.y - 24}, {end.x + 5, end.y + 2}, {end.x, end.y + 7}},
         gradient(tone(0xe6eef0), tone(0x7f8d92), end.y - 24, end.y + 7), 1.4f);
  c.draw(rounded({{end.x - 5, end.y + 5}, {end.x + 5, end.y + 5}, {end.x + 6, end.y + 20}, {end.x - 6, end.y + 20}}),
         ink::red, 1.2f);
}

// A cloth that hangs from a bar, with a character.
void hangingCloth(Canvas& c, Vec2 at, Size size, Tone colour, std::string_view text) {
  float half = size.width / 2;
  float foot = at.y + size.height;
  c.stroke(Path{{at.x - half - 8, at.y}, {at.x + half + 8, at.y}}, even(7), ink::black);
  c.stroke(Path{{at.x - half - 7, at.y}, {at.x + half + 7, at.y}}, even(4), ink::gold);
  c.draw(
      Path{{at.x - half, at.y},
           {at.x + half, at.y},
           {at.x + half, foot},
           {at.x, foot - half * 0.7f},
           {at.x - half, foot}},
      [=](Vec2 p) { return lit(colour, 1.08f - 0.4f * (p.y - at.y) / size.height + 0.08f * std::sin(p.x * 0.22f)); },
      2);

  Path hem{{at.x - half + 5, at.y + 3},
           {at.x - half + 5, foot - 10},
           {at.x, foot - half * 0.7f - 9},
           {at.x + half - 5, foot - 10},
           {at.x + half - 5, at.y + 3}};
  c.stroke(hem, even(2), ink::gold);
  if (!text.empty()) c.write(text, {at.x, at.y + size.height * 0.4f}, {size.width * 0.72f, ink::lightGold, ink::gold});
}

// A bowl of coals on three legs.
void brazier(Canvas& c, Vec2 at, float size) {
  glow(c, {at.x, at.y - 70 * size}, 150 * size, tone(0xffa848, 0.55f));
  Canvas in = c.placed(at, size);
  in.shadow({0, 0}, {30, 7}, 0.5f);
  for (float x : {-18.f, 0.f, 18.f}) in.stroke(Path{{x * 0.7f, -34}, {x * 1.3f, 0}}, tapered(5, 1, 0.8f), ink::black);
  drawThing(in, "fire", {0, -62}, 56);
  in.draw(rounded({{-30, -48}, {30, -48}, {22, -28}, {0, -22}, {-22, -28}}), shaded(tone(0x8a6a3a), -50, -20), 2);
}

// A red pillar on a foot of stone.
void pillar(Canvas& c, float x, float top, float foot, float half) {
  c.draw(
      Path::rectangle({x - half, top, 2 * half, foot - top}),
      [=](Vec2 p) {
        float across = (p.x - x) / half;
        return lit(ink::red, 1 - 0.5f * across * across - 0.2f * across);
      },
      2);

  c.draw(Path::rectangle({x - half * 1.3f, foot - half * 0.5f, 2.6f * half, half}),
         gradient(tone(0xc9bda2), tone(0x766c58), foot - half * 0.5f, foot + half * 0.5f), 1.8f);
  for (float y : {top + half * 2, top + half * 2.5f})
    c.stroke(Path{{x - half, y}, {x + half, y}}, even(half * 0.16f), ink::gold);
}

// A folding screen on which mountains and the sun are painted.
void paintedScreen(Canvas& c) {
  c.draw(Path::rectangle({-118, -150, 236, 196}), gradient(tone(0x8a2a1a), tone(0x4a150d), -150, 46), 2.4f);
  c.draw(Path::rectangle({-106, -138, 212, 176}), gradient(tone(0xf3dfae), tone(0xcfa968), -138, 38), 1.6f);

  for (auto [x, height, colour] :
       {std::tuple{-62.f, 84.f, tone(0x6f9aa0)}, {54.f, 100.f, tone(0x4f8490)}, {-4.f, 62.f, tone(0x2f7d62)}}) {
    c.draw(rounded({{std::max(x - 74, -104.f), 34},
                    {x - 30, 34 - height * 0.6f},
                    {x, 34 - height},
                    {x + 28, 34 - height * 0.55f},
                    {std::min(x + 74, 104.f), 34}}),
           gradient(colour, tone(0xe6d2a0), 34 - height, 34), 1.2f);
  }
  c.paint([](Vec2 p) { return disc(p, {-52, -104}, 15); }, tone(0xd8532c));
}

// Three steps, the carpet that leads down them, and a golden seat with red cushions.
void seatOnSteps(Canvas& c, float bottom) {
  for (auto [half, y] : {std::pair{210.f, 74.f}, {180.f, 58.f}, {150.f, 42.f}}) {
    c.draw(Path{{-half + 8, y - 16}, {half - 8, y - 16}, {half, y + 4}, {-half, y + 4}},
           gradient(tone(0xd8caa8), tone(0x8a7c62), y - 16, y + 4), 1.8f);
  }

  c.draw(
      Path{{-44, 26}, {44, 26}, {52 + (bottom - 26) * 0.35f, bottom}, {-52 - (bottom - 26) * 0.35f, bottom}},
      [=](Vec2 p) {
        float half = 48 + (p.y - 26) * 0.35f;
        float across = std::fabs(p.x) / half;
        bool isGoldenLine = across > 0.84f && across < 0.9f;
        return isGoldenLine ? ink::gold : lit(kRedSilk, 1.1f - 0.0012f * p.y);
      },
      2);

  c.draw(rounded({{-50, 26}, {-56, -40}, {-40, -74}, {0, -86}, {40, -74}, {56, -40}, {50, 26}}),
         gradient(tone(0xe0b04a), tone(0x7a4a16), -86, 26), 2.4f);
  c.draw(rounded({{-38, 20}, {-42, -34}, {0, -68}, {42, -34}, {38, 20}}),
         gradient(tone(0xb8321f), tone(0x6a160e), -68, 20), 1.8f);
  for (float x : {-54.f, 54.f})
    c.draw(Path::rectangle({x - 9, -20, 18, 48}), gradient(tone(0xe0b04a), tone(0x7a4a16), -20, 28), 1.8f);
  c.draw(Path::rectangle({-54, 4, 108, 16}), gradient(tone(0xe8c060), tone(0x8a5a1c), 4, 20), 1.8f);
}

// The hall in which heroes gather: a seat before a painted screen, banners, arms along the walls.
void heroHall(Canvas& canvas, const Options& o) {
  Stage s(canvas, o);
  Canvas& c = s.c;
  constexpr float floor = 70;
  constexpr Tone wood = tone(0x6a4128);

  // the boards of the wall and the floor
  s.wash(s.top, floor, [top = s.top](Vec2 p) {
    float t = (p.y - top) / (floor - top);
    float board = std::fabs(std::fmod(p.x + 640, 40.f) - 20);
    return lit(mix(lit(wood, 0.35f), lit(wood, 0.95f), t),
               (board > 19 ? 0.7f : 1) * (0.88f + 0.24f * clouds(p.x * 0.05f, p.y * 0.008f, 3)));
  });
  paintFloor(s, floor, lit(wood, 1.25f), 54);

  for (float y = s.top + 40; y < -190; y += 90) {  // beams under the roof
    c.draw(Path::rectangle({-330, y, 660, 24}), gradient(town::beamTop, town::beamFoot, y, y + 24), 2);
    for (float x = -300; x < 320; x += 60)
      c.paint([=](Vec2 p) { return std::fabs(p.x - x) * 0.6f + std::fabs(p.y - y - 12) - 7; }, ink::gold);
  }

  paintedScreen(c);
  seatOnSteps(c, s.bottom);

  for (float side : {-1.f, 1.f}) {
    hangingCloth(c, {side * 172, -170}, {66, 170}, side < 0 ? kRedSilk : tone(0x2f5f7c), side < 0 ? "忠" : "义");
    for (int i = 0; i < 4; ++i) pike(c, {side * (230 + 16 * float(i)), 84}, 150);
    c.draw(Path::rectangle({side * 254 - 40, 30, 80, 10}), shaded(town::timber, 28, 42), 1.6f);
    brazier(c, {side * 176, 120}, 0.9f);
    pillar(c, side * 292, s.top - 4, 150, 24);
  }

  for (float side : {-1.f, 1.f}) {
    c.shadow({side * 214, 276}, {52, 10}, 0.5f);
    drawThing(c, "drum", {side * 214, 238}, 104);
  }

  vignette(canvas, o.size, 0.65f, ink::shadow);
}

// The way out of a tent, between its curtains: the camp at night.
void entrance(Canvas& c, float eaves, float floor) {
  // sky, moon, hills, tents, ground
  c.wash({-118, eaves + 50, 236, floor - eaves - 50},
         [](Vec2 p) { return mix(tone(0x1c2c40), tone(0xe09a58), (p.y + 140) / 190); });
  c.paint([](Vec2 p) { return disc(p, {46, -98}, 13); }, tone(0xfff2d0));
  c.paint(rounded({{-118, 50}, {-90, -2}, {-40, -24}, {0, 0}, {50, -34}, {100, 4}, {118, 50}}), tone(0x3a4258));
  for (Vec2 at : {Vec2{-40, 26}, Vec2{44, 22}, Vec2{4, 38}}) drawThing(c, "tent", at, at.y > 30 ? 52.f : 38.f);
  c.wash({-118, 48, 236, floor - 48}, [](Vec2) { return tone(0x6a5040); });

  for (float side : {-1.f, 1.f}) {
    Path curtain = rounded({{side * 20, eaves + 40},
                            {side * 150, eaves + 40},
                            {side * 150, floor + 6},
                            {side * 92, floor + 6},
                            {side * 84, 10},
                            {side * 112, -30},
                            {side * 70, -80}});
    c.draw(curtain, [=](Vec2 p) { return lit(tone(0xa83a24), 0.75f + 0.3f * std::sin(p.x * 0.2f + p.y * 0.03f)); }, 2);
    c.stroke(line({{side * 78, -34}, {side * 112, -26}, {side * 146, -36}}), even(6), ink::gold);
  }
}

// A table with a map on it: a river, hills, the flags of both sides.
void mapTable(Canvas& c) {
  c.shadow({0, 214}, {190, 26}, 0.55f);
  for (float x : {-150.f, 132.f}) c.draw(Path::rectangle({x, 150, 18, 66}), shaded(tone(0x5a3420), 140, 220), 2);
  c.draw(Path{{-142, 78}, {142, 78}, {184, 160}, {-184, 160}}, gradient(tone(0xa06a3c), tone(0x6a3f22), 78, 160), 2.2f);
  c.draw(Path::rectangle({-184, 160, 368, 14}), shaded(tone(0x7a4a2a), 158, 178), 2);

  c.draw(
      Path{{-122, 86}, {122, 86}, {156, 150}, {-156, 150}},
      [](Vec2 p) {
        Tone colour = mix(tone(0xecd9a4), tone(0x9db070), smoothstep(0.45f, 0.6f, clouds(p.x * 0.02f, p.y * 0.05f, 3)));
        return std::fabs(p.y - 118 - 12 * std::sin(p.x * 0.03f)) < 2.6f ? tone(0x4f8fa4) : colour;
      },
      1.4f);

  for (Vec2 at : {Vec2{-84, 108}, Vec2{-60, 136}, Vec2{70, 102}}) {
    c.draw(rounded({{at.x - 24, at.y}, {at.x - 8, at.y - 20}, {at.x + 4, at.y - 26}, {at.x + 22, at.y}}),
           gradient(tone(0x3f7d78), tone(0xd6ca94), at.y - 26, at.y), 1.2f);
  }

  for (auto [x, y, colour] : {std::tuple{-22.f, 128.f, ink::red},
                              {20.f, 106.f, ink::azure},
                              {92.f, 140.f, ink::red},
                              {44.f, 142.f, ink::azure}})
    flag(c, {x, y}, 36, colour);
}

// A commander's tent at night: a map on the table, banners, and the camp beyond the entrance.
void council(Canvas& canvas, const Options& o) {
  Stage s(canvas, o);
  Canvas& c = s.c;
  constexpr float floor = 60, eaves = -190;
  constexpr Tone cloth = tone(0xc99a5e);

  // the wall of the tent, lit from the middle
  s.wash(s.top, floor, [](Vec2 p) {
    float fold = 0.5f + 0.5f * std::sin(p.x * 0.085f + 0.6f * std::sin(p.x * 0.021f));
    float light = 1 - smoothstep(60, 400, length(p));
    return lit(mix(lit(cloth, 0.42f), cloth, 0.35f + 0.65f * light), 0.82f + 0.22f * fold);
  });

  s.wash(s.top, eaves, [=, top = s.top](Vec2 p) {  // the roof runs together above the middle
    float turn = std::atan2(p.x, p.y - top + 150) * 9;
    float stripe = std::fabs(turn - std::round(turn));
    Tone colour = int(std::round(turn)) & 1 ? tone(0x9a3a26) : cloth;
    return lit(colour, (stripe > 0.47f ? 0.45f : 0.62f) + 0.35f * (p.y - top) / (eaves - top));
  });

  for (float x = -320; x < 320; x += 40) {
    c.draw(
        rounded({{x, eaves - 6}, {x + 40, eaves - 6}, {x + 38, eaves + 18}, {x + 20, eaves + 30}, {x + 2, eaves + 18}}),
        gradient(tone(0xb8321f), tone(0x7a1c12), eaves - 6, eaves + 30), 1.6f);
  }
  c.stroke(Path{{-320, eaves - 4}, {320, eaves - 4}}, even(7), ink::gold);

  entrance(c, eaves, floor);
  paintFloor(s, floor, tone(0x8a6444), 90);
  c.draw(
      Path{{-190, 84}, {190, 84}, {330, s.bottom + 4}, {-330, s.bottom + 4}},  // a carpet
      [=, bottom = s.bottom](Vec2 p) {
        float across = std::fabs(p.x) / (190 + 140 * (p.y - 84) / (bottom - 84));
        float wear = noise(p.x * 0.05f, p.y * 0.08f);
        bool isGoldenLine = across > 0.88f && across < 0.93f;
        Tone cloth = across > 0.8f ? tone(0x5a1a14) : tone(0x8f2a1e);
        return isGoldenLine ? ink::gold : lit(cloth, 0.9f + 0.2f * wear);
      },
      2);

  for (float side : {-1.f, 1.f}) {
    hangingCloth(c, {side * 206, -160}, {76, 180}, side < 0 ? tone(0x2f6a52) : kRedSilk, side < 0 ? "同" : "盟");
    pillar(c, side * 284, eaves - 4, 100, 13);
    brazier(c, {side * 232, 132}, 0.9f);
  }

  mapTable(c);
  for (float side : {-1.f, 1.f}) {  // drums to sit on
    c.shadow({side * 196, 292}, {52, 12}, 0.5f);
    drawThing(c, "drum", {side * 196, 262}, 92);
    c.shadow({side * 84, 342}, {56, 12}, 0.5f);
    drawThing(c, "drum", {side * 84, 308}, 104);
  }

  vignette(canvas, o.size, 0.7f, ink::shadow);
}

// Smoke that drifts to the right as it rises and thins out.
void smoke(Canvas& c, Vec2 from, float size) {
  for (int i = 0; i < 9; ++i) {
    float age = float(i) / 9;
    float r = (10 + 30 * age) * size;
    Vec2 at{from.x + 60 * age * age * size + 8 * std::sin(age * 9 + from.x), from.y - 170 * age * size};
    c.paint(
        {at.x - 2 * r, at.y - 2 * r, 4 * r, 4 * r},
        [=](Vec2 p) { return disc(p, at, r) + r * 0.7f * (clouds(p.x * 0.05f + age * 9, p.y * 0.05f, 3) - 0.45f); },
        tone(0x2e2630, 0.42f * (1 - age)), r);
  }
}

// A pole that leans a little, with what is left of its cloth.
void tornBanner(Canvas& c, float foot) {
  c.stroke(Path{{0, foot - 4}, {14, foot - 214}}, tapered(9, 1, 0.8f), ink::black);
  c.stroke(Path{{0, foot - 4}, {14, foot - 214}}, tapered(6, 1, 0.8f), town::timber);

  c.draw(
      rounded({{14, foot - 206},
               {62, foot - 196},
               {112, foot - 212},
               {154, foot - 196},
               {130, foot - 172},
               {150, foot - 150},
               {118, foot - 156},
               {104, foot - 126},
               {72, foot - 142},
               {44, foot - 118},
               {9, foot - 128}}),
      [=](Vec2 p) { return lit(tone(0xb8321f), 1 + 0.25f * std::sin(p.x * 0.075f) - 0.003f * (p.y - foot + 206)); }, 2);
  c.draw(Path::oval({15, foot - 218}, {7, 7}), ink::gold, 1.6f);
}

// A field on which a battle is over: what was left behind lies under a low sun.
void aftermath(Canvas& canvas, const Options& o) {
  Options field{{o.w(), o.h()}, {"dusk", "11"}};  // each number gives other hills
  lookNamed("battlefield")->paint(canvas, field);

  Stage s(canvas, o);
  Canvas& c = s.c;
  float landTop = s.top + (s.bottom - s.top) * 0.27f;  // about where battlefield() lets the ground begin

  // the low sun
  glow(c, {150, landTop - 104}, 210, tone(0xffb060, 0.75f));
  c.paint([=](Vec2 p) { return disc(p, {150, landTop - 104}, 26); }, tone(0xffe6b0));

  for (auto [x, y, size] :
       {std::tuple{-190.f, landTop + 24, 1.f}, {-40.f, landTop + 8, 0.6f}, {236.f, landTop + 40, 1.2f}}) {  // smoke
    smoke(c, {x, y}, size);
    glow(c, {x, y}, 46 * size, tone(0xff8a3a, 0.8f));
    drawThing(c, "fire", {x, y - 8 * size}, 34 * size);
  }

  float foot = 94;  // of the banner in the middle: its cloth is seen on the lowest page, too
  float depth = s.bottom - landTop;
  auto scaleAt = [=](float y) { return 0.35f + 0.75f * (y - landTop) / depth; };
  for (int i = 0; i < 34; ++i) {  // arrows and pikes in the ground, from the back to the front
    Vec2 at{-310 + 620 * chance(i, 91), landTop + 24 + depth * float(i) / 34};
    float k = scaleAt(at.y);
    float lean = (chance(i, 93) - 0.5f) * 60;
    if (std::fabs(at.x) < 150 && std::fabs(at.y - foot) < 40) continue;  // the banner stands there

    Canvas in = c.placed(at, k);
    if (i % 4 == 0) {
      pike(in, {}, 96, lean);
      continue;
    }
    // an arrow, with its feathers above
    in.stroke(Path{{}, {-lean * 0.4f, -34}}, even(2.4f), tone(0x2a1a12));
    in.draw(Path{{-lean * 0.28f - 2.8f, -26},
                 {-lean * 0.4f - 2.8f, -40},
                 {-lean * 0.4f + 2.8f, -40},
                 {-lean * 0.28f + 2.8f, -26}},
            i & 1 ? ink::red : tone(0xe8dcc4), 1);
  }

  // what was thrown away
  for (auto [x, down, thing, size] : {std::tuple{-226.f, 0.3f, "wheel", 96.f},
                                      {216.f, 0.36f, "shield", 84.f},
                                      {-190.f, 0.62f, "helmet", 84.f},
                                      {150.f, 0.72f, "wheel", 104.f}}) {
    Vec2 at{x, landTop + depth * down};
    float k = scaleAt(at.y) * size;
    c.shadow({at.x + 4, at.y + k * 0.42f}, {k * 0.6f, k * 0.13f}, 0.6f);
    drawThing(c, thing, at, k);
  }

  // trodden earth, then pikes around the torn banner
  c.paint(
      {-190, foot - 40, 380, 90},
      [=](Vec2 p) { return oval(p, {0, foot + 16}, {160, 44}) + 10 * (noise(p.x * 0.05f, p.y * 0.08f) - 0.5f); },
      [=](Vec2 p) {
        return faded(mix(tone(0xa98468), tone(0x6a5044), (p.y - foot + 30) / 50), 1 - smoothstep(foot, foot + 40, p.y));
      },
      8);
  pike(c, {-64, foot}, 108, -34);
  pike(c, {66, foot}, 92, 40);
  pike(c, {44, foot + 6}, 118, 16);
  Canvas banner = c.placed({0, foot}, 0.72f);
  tornBanner(banner, 0);

  for (auto [x, y, k] :
       {std::tuple{-70.f, landTop - 40, 0.5f}, {-34.f, landTop - 62, 0.36f}, {10.f, landTop - 44, 0.3f}}) {  // crows
    Canvas bird = c.placed({x, y}, k);
    bird.stroke(line({{-34, -14}, {-16, -10}, {0, 0}, {17, -12}, {36, -10}}), tapered(7, 0.1f, 0.1f), tone(0x1c1418));
  }

  vignette(canvas, o.size, 0.6f, tone(0x140a10));
}

// The ring of the arena: two men fight before those who wait for their turn.
void arena(Canvas& canvas, const Options& o) {
  lookNamed("battlefield")->paint(canvas, {o.size, {"autumn", "5"}});
  Stage s(canvas, o);
  Canvas& c = s.c;
  auto drawMan = [&c](const char* model, Vec2 foot, float size, float facing) {  // 1: to the left, -1: to the right
    constexpr Size whole{104, 112};
    Canvas in = c.placed({foot.x - facing * size * whole.width / 2, foot.y - size * whole.height}, facing * size, size);
    lookNamed("soldier")->paint(in, {whole, {model}});
  };

  terrace(c, {0, -66}, 190, 22);
  hall(c, {0, -88}, 140, 48, 5);
  roof(c, {0, -132}, 184, 62, town::jadeTiles);

  for (float side : {-1.f, 1.f}) {
    hangingCloth(c, {side * 236, -210}, {62, 150}, side < 0 ? ink::red : tone(0x2f5f7c), side < 0 ? "演" : "武");
    const char* others = side < 0 ? "102" : "104";  // between men with spears
    for (int i = 0; i < 5; ++i)
      drawMan(i % 2 ? "303" : others, {side * (104 + 46 * float(i)), -8 + 9 * float(i)}, 0.62f, side);
  }

  // the ring
  constexpr Vec2 middle{0, 76};
  constexpr Vec2 half{262, 88};
  c.shadow(middle + Vec2{6, 42}, {half.x * 1.08f, half.y}, 0.55f);
  c.draw(Path::oval(middle + Vec2{0, 30}, half), gradient(tone(0x8a3a26), tone(0x4a1c12), 90, 200), 2.4f);
  c.draw(Path::oval(middle, half), gradient(tone(0xcfc0a0), tone(0xefe2c0), -10, 160), 2.4f);
  for (auto [part, width, colour] : {std::tuple{0.93f, 9.f, ink::red}, {0.6f, 4.f, ink::gold}})
    c.outline(Path::oval(middle, half * part), even(width), colour);

  // the two who fight
  for (float side : {-1.f, 1.f}) c.shadow({side * 58, 58}, {34, 8}, 0.45f);
  drawMan("305", {-58, 60}, 1, -1);  // with a spear
  drawMan("106", {58, 60}, 1, 1);    // with a sabre
  glow(c, {0, -4}, 46, tone(0xfff0b0, 0.8f));

  for (float side : {-1.f, 1.f}) {
    for (int i = 0; i < 4; ++i) pike(c, {side * (262 + 14 * float(i)), 252}, 150);
    c.draw(Path::rectangle({side * 283 - 40, 200, 80, 10}), shaded(town::timber, 198, 212), 1.6f);
    c.shadow({side * 176, 292}, {56, 11}, 0.5f);
    drawThing(c, "drum", {side * 176, 250}, 112);
  }

  vignette(canvas, o.size, 0.5f);
}

// A stall with its awning, and three things for sale.
void stall(Canvas& c, Vec2 foot, float size, Tone cloth, const std::array<const char*, 3>& goods) {
  Canvas in = c.placed(foot, size);
  in.shadow({0, 0}, {86, 12}, 0.5f);
  for (float x : {-70.f, 64.f}) in.draw(Path::rectangle({x, -126, 6, 126}), shaded(town::timber, -126, 0), 1.6f);
  in.draw(Path::rectangle({-78, -46, 156, 46}), gradient(tone(0x9a6238), tone(0x5a3620), -46, 0), 2);
  in.draw(Path::rectangle({-84, -54, 168, 10}), gradient(tone(0xc8905a), tone(0x8a5a34), -54, -44), 1.8f);
  for (size_t i = 0; i < goods.size(); ++i) drawThing(in, goods[i], {-50 + 50 * float(i), -74}, 44);

  in.draw(
      Path{{-72, -158}, {72, -158}, {94, -112}, {-94, -112}},
      [=](Vec2 p) {
        float stripe = p.x / (72 + 22 * (p.y + 158) / 46) * 4 + 8;
        return lit(int(stripe) & 1 ? cloth : tone(0xf3e3bc), 1.1f - 0.3f * (p.y + 158) / 46);
      },
      2);
}

// A street full of stalls that leads to the gate of a city.
void market(Canvas& canvas, const Options& o) {
  Stage s(canvas, o);
  Canvas& c = s.c;
  constexpr float street = -60;

  // sky, hills, the wall of the city with its gate
  s.wash(s.top, street, [top = s.top](Vec2 p) {
    Tone clear = mix(tone(0x9cc4c8), tone(0xfbe6b8), (p.y - top) / (street - top));
    return mix(clear, tone(0xfff6dc), 0.6f * smoothstep(0.5f, 0.7f, clouds(p.x * 0.006f, p.y * 0.02f, 4)));
  });
  mountains(c, {street, 150, 4, tone(0x7fa6a4), tone(0xf3e2b4), 0.8f});
  c.draw(Path::rectangle({-330, -124, 660, 66}), gradient(tone(0xb9ad96), tone(0x857a66), -124, -58), 2);
  for (float x = -324; x < 330; x += 26) c.draw(Path::rectangle({x, -136, 15, 13}), town::stone, 1.4f);
  c.draw(rounded({{-34, -58}, {-34, -92}, {0, -112}, {34, -92}, {34, -58}}), tone(0x3a2418), 2);
  hall(c, {0, -124}, 92, 44, 5);
  roof(c, {0, -164}, 128, 50, town::redTiles);

  // the street, and three stalls on each side of it
  paintFloor(s, street, tone(0xc9b48c), 70);
  constexpr Tone cloths[] = {ink::red, ink::jade, tone(0x35698c)};
  constexpr std::array<const char*, 3> goods[] = {{"fan", "jar", "scroll"}, {"grain", "bag", "pill"},
                                                  {"jar", "mirror", "fan"}, {"bag", "gem", "cup"},
                                                  {"jar", "silver", "cup"}, {"scroll", "pendant", "book"}};
  for (int i = 0; i < 3; ++i) {
    float nearness = float(i) / 2;  // 1 in front
    float fromMiddle = 128 + 106 * nearness;
    float foot = -14 + 214 * nearness * (0.4f + 0.6f * nearness);
    for (int side : {0, 1}) {  // left and right
      float x = side == 0 ? -fromMiddle : fromMiddle;
      stall(c, {x, foot}, 0.5f + 0.7f * nearness, cloths[(i + side) % 3], goods[2 * i + side]);
    }
  }

  for (auto [y, sag, size] : {std::tuple{-176.f, 30.f, 30.f}, {-232.f, 46.f, 44.f}}) {  // lanterns over the street
    c.stroke(line({{-330, y}, {0, y + sag}, {330, y}}), even(2.4f), tone(0x4a2c1a));
    for (float x = -260; x < 270; x += 130) {
      Vec2 at{x, y + sag * (1 - x * x / (330 * 330)) + size * 0.5f};
      glow(c, at, size * 1.4f, faded(kLanternLight, 0.5f));
      drawThing(c, "lantern", at, size);
    }
  }

  vignette(canvas, o.size, 0.45f);
}

// A forge: the chimney and its hood above, then the bricks with the fire in their opening, coals, the sill.
void hearth(Canvas& c, float top) {
  c.draw(Path{{-60, top - 4}, {60, top - 4}, {96, -150}, {-96, -150}},
         gradient(tone(0x3a2a24), tone(0x7a5040), top, -150), 2.2f);
  c.draw(Path{{-140, -96}, {-96, -154}, {96, -154}, {140, -96}}, gradient(tone(0x8a5a44), tone(0x5a3428), -154, -96),
         2.4f);
  c.draw(Path::rectangle({-146, -98, 292, 16}), shaded(town::timber, -100, -78), 2);

  c.draw(
      Path::rectangle({-128, -82, 256, 178}),
      [](Vec2 p) {
        int row = int(std::floor((p.y + 90) / 15));
        float x = std::fmod(p.x + 300 + (row & 1 ? 15.f : 0), 30.f);
        bool isJoint = std::fmod(p.y + 90, 15.f) < 1.6f || x < 1.6f;
        return lit(tone(0xa8603e), isJoint ? 0.55f : 0.85f + 0.25f * noise(p.x * 0.09f + float(row) * 3, float(row)));
      },
      2.4f);

  c.draw(rounded({{-84, 60}, {-86, -10}, {-50, -58}, {0, -68}, {50, -58}, {86, -10}, {84, 60}, {0, 64}}),
         gradient(tone(0x3a120a), tone(0xf07a28), -68, 62), 2.4f);
  glow(c, {0, 20}, 110, tone(0xffd070, 0.9f));
  for (auto [x, size] : {std::pair{-42.f, 74.f}, {42.f, 78.f}, {0.f, 108.f}})
    drawThing(c, "fire", {x, 58 - size * 0.42f}, size);
  for (int i = 0; i < 12; ++i) {
    c.draw(Path::oval({-77 + float(i) * 14, 56 + 4 * chance(i, 3)}, {10, 8}),
           lit(tone(0x7a2a14), 0.5f + 1.2f * chance(i, 5)), 1.2f);
  }
  c.draw(Path::rectangle({-146, 62, 292, 36}), gradient(tone(0x9a8a78), tone(0x5a4c42), 62, 98), 2.2f);
}

// An anvil on its block, and the glowing blade that is being forged.
void anvil(Canvas& c) {
  c.shadow({0, 236}, {120, 20}, 0.6f);
  c.draw(Path{{-62, 182}, {62, 182}, {74, 238}, {-74, 238}}, gradient(tone(0xa06c40), tone(0x5a3620), 182, 238), 2.4f);
  c.stroke(Path{{-67, 206}, {67, 206}}, even(6), kOldIron);

  c.draw(rounded({{-128, 128},
                  {-70, 124},
                  {92, 124},
                  {92, 146},
                  {44, 154},
                  {30, 166},
                  {52, 184},
                  {-52, 184},
                  {-30, 166},
                  {-44, 154},
                  {-84, 150}}),
         gradient(tone(0xb8c0c4), tone(0x3e4448), 122, 186), 2.6f);
  c.stroke(Path{{-60, 128}, {86, 128}}, even(3), tone(0xffffff, 0.7f));

  c.stroke(Path{{-96, 120}, {70, 118}}, tapered(13, 0.3f, 1), ink::black);
  c.stroke(Path{{-92, 120}, {68, 118}}, tapered(9, 0.2f, 1), tone(0xff7a24));
  c.stroke(Path{{-80, 119}, {40, 118}}, tapered(4, 0.2f, 0.6f), tone(0xfff0a8));
  c.stroke(Path{{70, 118}, {112, 116}}, even(10), ink::wood);
  glow(c, {-20, 116}, 120, tone(0xffa040, 0.55f));

  for (int i = 0; i < 26; ++i) {  // sparks
    Vec2 from{-20, 112};
    Vec2 to{-20 + 260 * (chance(i, 7) - 0.5f), 108 - 130 * chance(i, 9)};
    Vec2 at = from + (to - from) * (0.5f + 0.5f * chance(i, 11));
    c.stroke(Path{at, at + (to - from) * 0.05f}, tapered(2.6f, 1, 0.2f),
             mix(tone(0xffe28a), tone(0xff8a30), chance(i, 13)));
  }
}

// Where arms are made: the fire in its hearth, and a blade on the anvil.
void smithy(Canvas& canvas, const Options& o) {
  Stage s(canvas, o);
  Canvas& c = s.c;
  constexpr float floor = 96;

  // hewn stone in the light of the fire
  s.wash(s.top, floor, [](Vec2 p) {
    constexpr float width = 72, height = 34;  // of a stone
    // x and y are above 0, as fmod() needs it.
    float y = p.y + 900;
    int course = int(std::floor(y / height));
    float x = p.x + 900 + (course & 1 ? width / 2 : 0);
    float stone = std::floor(x / width);
    float across = std::fmod(x, width);
    float down = std::fmod(y, height);
    float toJoint = std::min({across, width - across, down, height - down});
    float light = 1 - smoothstep(40, 420, length(p - Vec2{0, 10}));
    Tone face = mix(tone(0x2c2522), tone(0xa8683c), light * 0.85f);
    float shade = toJoint < 1.6f ? 0.55f : 0.84f + 0.2f * chance(int(stone), course & 255);
    return lit(face, shade * (0.9f + 0.2f * clouds(p.x * 0.06f, p.y * 0.06f, 3)));
  });

  paintFloor(s, floor, tone(0x6a4c38), 110);
  hearth(c, s.top);
  glow(c, {0, 30}, 330, tone(0xff8a30, 0.4f));

  // what hangs on the wall
  for (float side : {-1.f, 1.f}) {
    c.draw(Path::rectangle({side * 232 - 62, -136, 124, 12}), shaded(town::timber, -138, -122), 1.8f);
    drawThing(c, side < 0 ? "sabre" : "shield", {side * 232 - 30, -90}, 66);
    drawThing(c, side < 0 ? "hammer" : "mace", {side * 232 + 32, -90}, 66);
  }

  c.shadow({-226, 122}, {58, 14}, 0.5f);
  drawThing(c, "armour", {-226, 64}, 118);
  c.draw(Path{{184, 34}, {272, 34}, {264, 118}, {192, 118}}, shaded(town::timber, 20, 130), 2.2f);  // a tub of water
  for (float y : {54.f, 98.f}) c.stroke(Path{{187, y}, {269, y}}, even(5), kOldIron);
  c.draw(Path::oval({228, 34}, {44, 11}), gradient(tone(0x9fc4c8), tone(0x35606c), 22, 46), 2);

  anvil(c);
  drawThing(c, "hammer", {164, 172}, 70);
  vignette(canvas, o.size, 0.75f, tone(0x060302));
}

// Cloth that is gathered between points of a beam, one bow beside the other.
void swags(Canvas& c, float y, float depth, int count, Tone colour) {
  float width = 640 / float(count);
  for (int i = 0; i < count; ++i) {
    float x = -320 + width * float(i);
    float middle = x + width / 2;
    c.draw(
        rounded({{x - 6, y},
                 {middle, y - 6},
                 {x + width + 6, y},
                 {x + width * 0.8f, y + depth * 0.74f},
                 {middle, y + depth},
                 {x + width * 0.2f, y + depth * 0.74f}}),
        [=](Vec2 p) {
          float across = (p.x - middle) / width;
          float fold = std::sin((p.y - y + depth * 2.6f * across * across) * 0.26f);
          return lit(colour, 1.1f - 0.5f * (p.y - y) / depth + 0.12f * fold);
        },
        2);

    c.stroke(line({{x, y + 4},
                   {x + width * 0.2f, y + depth * 0.72f},
                   {middle, y + depth - 3},
                   {x + width * 0.8f, y + depth * 0.72f},
                   {x + width, y + 4}}),
             even(4), ink::gold);
  }
}

// A curtain that is drawn to its side.
void curtain(Canvas& c, float side, float top, float foot) {
  c.draw(
      rounded({{side * 330, top},
               {side * 214, top},
               {side * 226, top + 240},
               {side * 268, foot - 330},
               {side * 284, foot - 250},
               {side * 262, foot - 150},
               {side * 248, foot},
               {side * 330, foot}}),
      [=](Vec2 p) {
        float spread = std::fabs(p.y - foot + 250) / 400;  // 0 at the cord: there the folds are narrow
        float across = (330 - std::fabs(p.x)) / (0.45f + std::min(spread, 1.f));
        return lit(tone(0xa82418), 0.78f + 0.28f * std::sin(across * 0.19f));
      },
      2.4f);

  // the golden cord that gathers it
  c.draw(Path::oval({side * 300, foot - 250}, {30, 9}), gradient(ink::lightGold, ink::darkGold, foot - 260, foot - 240),
         1.8f);
  c.stroke(line({{side * 278, foot - 246}, {side * 272, foot - 200}}), tapered(7, 0.5f, 1.6f), ink::gold);
}

// The stage of a feast: boards with a carpet before a painted cloth. Pages of events show their things on it.
void theatre(Canvas& canvas, const Options& o) {
  Stage s(canvas, o);
  Canvas& c = s.c;
  constexpr float floor = 70, edge = 556;
  constexpr Tone silk = tone(0xb83222);

  // a cloth of silk on which golden mountains are painted
  s.wash(s.top, floor, [](Vec2 p) {
    float light = 1 - smoothstep(60, 620, length({p.x, (p.y + 60) * 0.85f}));
    return lit(mix(lit(silk, 0.42f), paler(silk, 0.06f), light),
               0.95f + 0.06f * std::sin(p.x * 0.05f) + 0.06f * clouds(p.x * 0.02f, p.y * 0.006f, 3));
  });
  for (auto [foot, height, seed, strength] :
       {std::tuple{0.f, 190.f, 12.f, 0.5f}, {50.f, 150.f, 21.f, 0.75f}, {84.f, 100.f, 33.f, 1.f}}) {
    mountains(c, {foot, height, seed, mix(silk, ink::gold, 0.4f * strength), faded(silk, 0.2f), 0.85f, 0.0065f,
                  faded(ink::lightGold, 0.7f * strength)});
  }

  paintFloor(s, floor, tone(0x9a5a34), 64);
  c.draw(
      Path{{-160, floor + 8}, {160, floor + 8}, {350, edge}, {-350, edge}},
      [=](Vec2 p) {
        float t = (p.y - floor - 8) / (edge - floor - 8);
        float across = std::fabs(p.x) / (160 + 190 * t);
        bool isGoldenLine = across > 0.86f && across < 0.91f;
        if (isGoldenLine) return ink::gold;
        Tone cloth = across > 0.78f && across < 0.97f ? tone(0x6a160e) : kRedSilk;
        return lit(cloth, 0.9f + 0.2f * clouds(p.x * 0.03f, p.y * 0.08f, 3));
      },
      2);
  glow(c, {0, 290}, 360, tone(0xffd890, 0.4f));

  // the front of the stage under its golden edge
  s.wash(edge, s.bottom, [=](Vec2 p) { return lit(tone(0x7a2016), 1.1f - 0.006f * (p.y - edge)); });
  c.draw(Path::rectangle({-330, edge - 6, 660, 20}), gradient(ink::lightGold, tone(0x8a5a1c), edge - 6, edge + 14), 2);

  // curtains, and the painted beam over them
  for (float side : {-1.f, 1.f}) curtain(c, side, s.top, floor + 60);
  swags(c, -560, 96, 4, tone(0xb02a1c));
  s.wash(s.top, -556, [top = s.top](Vec2 p) { return lit(tone(0x5a1c12), 0.6f + 0.5f * (p.y - top) / (-556 - top)); });
  c.draw(Path::rectangle({-330, -574, 660, 26}), gradient(town::beamTop, town::beamFoot, -574, -548), 2);
  for (float x = -300; x < 320; x += 60)
    c.paint([=](Vec2 p) { return std::fabs(p.x - x) * 0.6f + std::fabs(p.y + 561) - 8; }, ink::gold);

  for (auto [x, y, size] : {std::tuple{160.f, -400.f, 78.f}, {262.f, -350.f, 96.f}}) {
    for (float side : {-1.f, 1.f}) {
      c.stroke(Path{{side * x, -548}, {side * x, y - size / 2}}, even(2.4f), ink::gold);
      glow(c, {side * x, y}, size * 1.5f, faded(kLanternLight, 0.6f));
      drawThing(c, "lantern", {side * x, y}, size);
    }
  }

  vignette(canvas, o.size, 0.5f, tone(0x140403));
}

// A table seen from above. Pages put things on it that would otherwise hang in the air.
void table(Canvas& c, const Options& o) {
  float w = o.w();
  float depth = w * 0.2f;  // of its top, as it is seen
  float foot = o.h() - depth * 0.2f;
  float behind = foot - depth * 0.4f;  // the foot of the legs behind

  c.shadow({w / 2, foot - depth * 0.15f}, {w * 0.47f, depth * 0.3f}, 0.6f);
  auto leg = [&](float x, float half, float legFoot, float light) {
    c.draw(rounded({{x - half, depth}, {x + half, depth}, {x + half * 0.7f, legFoot}, {x - half * 0.7f, legFoot}}),
           gradient(lit(tone(0x8a4a2a), light), lit(tone(0x3e1f12), light), depth, legFoot), 2);
  };
  for (float side : {0.13f, 0.87f}) leg(w * side, 8, behind, 0.6f);
  for (float side : {0.06f, 0.94f}) leg(w * side, 12, foot, 1);

  // the frame with its golden line, then the top and its edge
  c.draw(Path::rectangle({w * 0.03f, depth, w * 0.94f, 24}),
         gradient(tone(0x7a3c22), tone(0x42200f), depth, depth + 24), 2);
  c.stroke(Path{{w * 0.05f, depth + 16}, {w * 0.95f, depth + 16}}, even(2.4f), ink::gold);
  c.draw(
      Path{{w * 0.08f, 3}, {w * 0.92f, 3}, {w - 3, depth}, {3, depth}},
      [=](Vec2 p) {
        float grain = clouds(p.x * 0.012f, p.y * 0.16f, 3);
        return lit(mix(tone(0x9a5a34), tone(0xb9733f), p.y / depth), 0.84f + 0.3f * grain);
      },
      2.2f);
  c.draw(Path::rectangle({3, depth, w - 6, 9}), gradient(tone(0xd39a5c), tone(0x7a4526), depth, depth + 9), 1.8f);
}

// What a wheel turns on: its hub lies at the middle of the upper edge.
void wheelStand(Canvas& c, const Options& o) {
  float m = o.w() / 2;
  float foot = o.h() - 16;
  float base = foot - 44;
  c.shadow({m, foot - 2}, {m - 4, 14}, 0.6f);

  for (float side : {-1.f, 1.f}) {
    c.draw(
        Path{{m + side * 14, 0},
             {m + side * 52, 0},
             {m + side * (m * 0.78f), base + 6},
             {m + side * (m * 0.6f), base + 6}},
        [=](Vec2 p) { return lit(tone(0x8a5430), 0.6f + 0.5f * within01((m - std::fabs(p.x - m)) / m)); }, 2.4f);
    c.stroke(Path{{m + side * (m * 0.575f), base - 16}, {m + side * (m * 0.775f), base - 16}}, even(9), ink::gold);
  }

  c.draw(Path{{24, base}, {o.w() - 24, base}, {o.w() - 8, foot}, {8, foot}},
         gradient(tone(0x7a4a2a), tone(0x3a1f12), base, foot), 2.4f);
  c.draw(Path::rectangle({16, base - 7, o.w() - 32, 13}), gradient(ink::lightGold, ink::darkGold, base - 7, base + 6),
         2);
  for (float x = 0.14f; x < 0.9f; x += 0.12f) {
    c.draw(Path::oval({o.w() * x, base + 24}, {7, 7}), gradient(ink::lightGold, ink::darkGold, base + 17, base + 31),
           1.4f);
  }
}

// What a page speaks of, side by side in a landscape: "sight battlefield dusk 4 with 170 120 camp 203 red". Behind each
// "with" stand a width, a height, a look and its words.
void sight(Canvas& c, const Options& o) {
  // The look whose name stands at `name`. It is told the words between that and `end`.
  auto paint = [](Canvas& on, Size size, auto name, auto end) {
    const Look* look = lookNamed(*name);
    if (look) look->paint(on, {size, {name + 1, end}});
  };
  auto end = std::ranges::find(o.words, "with");
  paint(c, o.size, o.words.begin(), end);
  auto count = float(std::ranges::count(o.words, "with"));

  for (float place = 1; end != o.words.end(); ++place) {
    constexpr float ground = 0.93f;
    auto words = end + 1;
    end = std::find(words, o.words.end(), "with");
    if (end - words < 3) return;  // incomplete
    Size size{std::stof(words[0]), std::stof(words[1])};

    Canvas in = c.placed({o.w() * place / (count + 1) - size.width / 2, o.h() * ground - size.height});
    paint(in, size, words + 2, end);
  }
}

constexpr Look kLooks[] = {{"heroHall", heroHall},     {"council", council},
                           {"aftermath", aftermath},   {"arena", arena},
                           {"market", market},         {"smithy", smithy},
                           {"table", table},           {"theatre", theatre},
                           {"wheelStand", wheelStand}, {"sight", sight, "LOOK with MOOD COLOUR THING low"}};

}  // namespace

std::span<const Look> stageLooks() { return kLooks; }

}  // namespace paint
