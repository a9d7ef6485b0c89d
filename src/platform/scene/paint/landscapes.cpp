// Full-screen pictures: landscapes in blue and green, lacquered panels with gold paintings, rooms, battlefields.
#include "platform/scene/paint/look.h"
#include "platform/scene/paint/scenery.h"

namespace paint {

namespace {

struct Mood {
  std::string_view name;
  Tone sky, horizon;
  Tone far, middle, near, foot;  // of hills in three distances, and where each range fades into the ground
  Tone earth, leaves;
  bool isDark = false;
};
constexpr Mood kMoods[] = {
    {"day", tone(0xbcd6d0), tone(0xf7ebc8), tone(0x8fb3b6), tone(0x35748a), tone(0x2f7d62), tone(0xd9d3a2),
     tone(0xcdb981), tone(0x56884f)},
    {"dawn", tone(0xe9b98a), tone(0xfdf0cf), tone(0xd5a58c), tone(0x9a6a72), tone(0x5b6f6a), tone(0xf0d3a2),
     tone(0xc9ab78), tone(0x8a8a4c)},
    {"dusk", tone(0x5c5274), tone(0xf2a868), tone(0x9a6f7c), tone(0x55507a), tone(0x35405c), tone(0xd99a70),
     tone(0x8a6a5a), tone(0x54604a), true},
    {"night", tone(0x14202f), tone(0x4a6478), tone(0x38546a), tone(0x22405a), tone(0x173044), tone(0x5c7c8a),
     tone(0x34444a), tone(0x2c4a44), true},
    {"autumn", tone(0xd8d2b8), tone(0xf9e6bc), tone(0xc0a98c), tone(0xa06a48), tone(0x9a7a3a), tone(0xe6cb92),
     tone(0xcfa968), tone(0xc8702c)},
    {"winter", tone(0xb8c6cc), tone(0xf0f1ea), tone(0xc3d0d4), tone(0x7f99a6), tone(0xa9bac0), tone(0xf4f5f0),
     tone(0xe9ecea), tone(0xdfe8ea)},
    {"fire", tone(0x2e1418), tone(0xe86a2c), tone(0x8a3428), tone(0x5a2224), tone(0x34181c), tone(0xc8502a),
     tone(0x5a3428), tone(0x4a2c20), true},
};

const Mood& moodOf(const Options& o) {
  for (auto& mood : kMoods)
    if (o.has(mood.name)) return mood;
  return kMoods[0];
}

// What makes noise(), and so the picture, differ by the picture's number. Servers may name large numbers, but there the
// steps between floats are so wide that they would be seen.
float seedOf(int number) { return float(number % 1000); }

void sky(Canvas& c, const Mood& mood, float height, float seed) {
  Rect seen = c.area();
  c.wash({seen.x, 0, seen.width, height}, [&](Vec2 p) {
    float n = clouds(p.x * 0.004f + seed, p.y * 0.012f, 4);
    Tone clear = mix(mood.sky, mood.horizon, p.y / height * 1.1f);
    Tone clouded = mix(clear, mood.horizon, 0.7f * smoothstep(0.45f, 0.66f, n));
    return lit(clouded, 0.97f + 0.06f * noise(p.x * 0.5f, p.y * 0.5f));
  });
}

// Hills behind hills, a lake or open ground in front, trees at the sides.
void scenery(Canvas& c, const Options& o) {
  const Mood& mood = moodOf(o);
  float w = o.w();
  float h = o.h();
  float seed = seedOf(o.number(3)) * 3.7f;
  float landTop = h * (o.has("low") ? 0.78f : 0.6f);  // the y at which hills end and the ground begins

  // the sky and the sun in it
  sky(c, mood, landTop + 10, seed);
  Vec2 sun{w * (0.2f + 0.6f * chance(int(seed), 1)), h * 0.16f};
  c.paint(
      {sun.x - 130, sun.y - 130, 260, 260}, [=](Vec2 p) { return disc(p, sun, 46); },
      faded(tone(mood.isDark ? 0xfff2d0 : 0xffdca0), 0.4f), 130);
  c.paint([=](Vec2 p) { return disc(p, sun, 30); }, mood.isDark ? tone(0xfdf3d8) : tone(0xf0885a, 0.8f));

  // three ranges of hills, with mist between them
  mountains(c, {landTop * 0.74f, h * 0.2f, seed + 1, mood.far, mood.horizon, 0.75f, 0.007f});
  mist(c, {0, landTop * 0.52f, w, h * 0.16f}, faded(mood.horizon, 0.8f), seed);
  mountains(c, {landTop * 0.9f, h * 0.22f, seed + 13, mood.middle, mood.foot, 0.95f, 0.0058f});
  mist(c, {0, landTop * 0.7f, w, h * 0.16f}, faded(mood.horizon, 0.75f), seed + 5);
  bool hasLake = o.has("lake");
  mountains(c, {landTop + h * 0.02f, h * 0.09f, seed + 29, mood.near, mood.foot, 1, 0.0085f});

  if (hasLake) {
    water(c, {0, landTop - 2, w, h - landTop + 2}, mix(mood.horizon, mood.middle, 0.45f),
          mix(mood.middle, tone(0x2b6a7c), 0.7f));
    for (int i = 0; i < 8; ++i) {  // the sun on the water
      float t = float(i) / 8;
      float half = (10 + 34 * t) * (0.75f + 0.5f * chance(i, 67));
      float y = landTop + (h - landTop) * t * 0.6f + 8;
      float x = sun.x + (chance(i, 69) - 0.5f) * half * 0.6f;
      c.stroke(Path{{x - half, y}, {x + half, y}}, tapered(1.6f + 3 * t, 0, 0).trembling(0.2f),
               tone(0xfff0c8, 0.75f - 0.5f * t));
    }
  } else {
    c.wash({0, landTop - 2, w, h - landTop + 2}, [&](Vec2 p) {
      float t = (p.y - landTop) / (h - landTop);
      Tone grass =
          mix(mood.earth, mood.near, 0.75f * smoothstep(0.35f, 0.62f, clouds(p.x * 0.009f + seed, p.y * 0.024f, 4)));
      return lit(mix(mood.foot, grass, smoothstep(0, 0.12f, t)),
                 (1.02f - 0.22f * t) * (0.92f + 0.16f * clouds(p.x * 0.06f, p.y * 0.14f, 3)));
    });
  }

  if (hasLake) {  // both banks
    for (float side : {0.f, 1.f}) {
      c.paint(
          [=](Vec2 p) {
            float t = (p.y - landTop) / (h - landTop);
            float reach = w * (0.13f + 0.13f * t) + 46 * (clouds(p.y * 0.012f + side * 9, seed, 3) - 0.45f);
            return t < 0 ? 99.f : std::fabs(p.x - side * w) - reach;
          },
          [&](Vec2 p, float d) {
            Tone grass =
                mix(mood.earth, mood.near, 0.8f * smoothstep(0.35f, 0.6f, clouds(p.x * 0.012f, p.y * 0.02f, 3)));
            return mix(mix(mood.horizon, mood.earth, 0.6f), lit(grass, 0.95f), smoothstep(0, 9, -d));
          });
    }
  }

  const float haze = h * 0.055f;  // where the hills begin
  c.wash({0, landTop - haze, w, 2 * haze}, [=](Vec2 p) {
    float distance = std::fabs(p.y - landTop) / haze;
    return faded(mood.horizon, 1 - smoothstep(0.1f, 1, distance * (1 + 0.8f * noise(p.x * 0.02f + seed, p.y * 0.03f))));
  });
  mist(c, {0, landTop - h * 0.035f, w, h * 0.06f}, faded(mood.horizon, 0.9f), seed + 9);

  if (o.has("city")) {  // on a low mound in the middle
    Canvas town = c.placed({w / 2, landTop + h * 0.035f}, w / 600);
    town.paint([](Vec2 p) { return oval(p, {0, 2}, {205, 20}) + 7 * (noise(p.x * 0.05f, p.y * 0.1f) - 0.5f); },
               [&](Vec2 p, float d) {
                 return mix(lit(mood.earth, 0.62f), mix(mood.earth, mood.near, 0.35f),
                            smoothstep(0, 4, -d - p.y * 0.12f));
               });
    town.shadow({0, 0}, {180, 13}, 0.35f);
    for (auto [x, size] :
         {std::pair{-132.f, 1.f}, std::pair{132.f, 1.f}, std::pair{-78.f, 1.35f}, std::pair{78.f, 1.35f}})
      cottage(town, {x, -8}, size * 1.3f, town::slate);
    hall(town, {0, -18}, 52, 32, 5);
    roof(town, {0, -48}, 74, 34, town::goldTiles, ink::lightGold);
    hall(town, {0, -78}, 32, 16, 3);
    roof(town, {0, -92}, 48, 30, town::goldTiles, ink::lightGold);
    terrace(town, {0, 2}, 84, 20);
  }

  for (int i = 0; i < 26; ++i) {  // along both sides, from the back to the front
    float depth = float(i) / 26;
    float fromEdge = (0.12f + 0.1f * depth) * chance(i, 21);
    float across = i & 1 ? 1 - fromEdge : fromEdge;
    Vec2 at{w * across, landTop + h * 0.05f + (h - landTop) * depth * 0.92f};
    float size = (0.9f + 1.5f * depth) * std::min(1.f, h / 640);
    if (i % 5 == 2) {
      rock(c, at, size, lit(mood.earth, 0.9f));
    } else if (i % 3 == 0) {
      pine(c, at, size * 1.2f);
    } else {
      tree(c, at, size * 1.25f, mood.leaves);
    }
  }

  vignette(c, o.size, 0.55f);
}

// A pagoda in one ink, on paper or lacquer.
void pagoda(Canvas& c, Vec2 foot, float size, Tone ink) {
  Canvas in = c.placed(foot, size);
  for (int i = 0; i < 5; ++i) {
    float y = -26 * float(i);
    float half = 30 - 4 * float(i);
    in.paint(Path::rectangle({-half * 0.55f, y - 18, half * 1.1f, 18}), ink);
    in.paint(Path{{-half - 6, y - 13},
                  {-half * 0.5f, y - 20},
                  {-half * 0.4f, y - 27},
                  {half * 0.4f, y - 27},
                  {half * 0.5f, y - 20},
                  {half + 6, y - 13},
                  {0, y - 17}},
             ink);
  }

  in.stroke(line({{0, -130}, {0, -158}}), tapered(3, 1, 0.3f), ink);
}

void crane(Canvas& c, Vec2 at, float size, Tone ink) {
  Canvas bird = c.placed(at, size);
  bird.stroke(line({{-34, -12}, {-16, -9}, {0, 0}, {17, -11}, {36, -8}}), tapered(5, 0.1f, 0.1f).trembling(0.2f), ink);
  bird.stroke(line({{12, 5}, {0, 1}, {-12, 5}, {-24, 3}}), tapered(2.6f, 0.4f, 0.2f).trembling(0.2f), ink);
}

// Dark lacquer with a landscape in gold dust: the quiet ground under panels.
void lacquer(Canvas& c, const Options& o) {
  Tone base = o.tone(tone(0x33221a));
  float w = o.w();
  float h = o.h();
  float seed = seedOf(o.number(1)) * 5.3f;

  c.wash([=](Vec2 p) {
    float depth = p.y / h;
    float n = clouds(p.x * 0.004f + seed, p.y * 0.004f, 4);
    Tone colour = mix(paler(base, 0.07f), lit(base, 0.55f), smoothstep(0, 1, depth) * 0.8f + 0.5f * (n - 0.4f));
    float dust = noise(p.x * 1.3f, p.y * 1.3f);  // gold, denser in the clouds
    return mix(colour, ink::gold, smoothstep(0.93f, 0.99f, dust) * 0.5f * smoothstep(0.4f, 0.65f, n));
  });

  auto gildedHills = [&](float foot, float height, float ownSeed, float strength) {
    mountains(c, {foot, height, ownSeed, mix(base, ink::gold, 0.42f * strength), faded(base, 0), 0.85f, 0.0065f,
                  faded(ink::lightGold, 0.75f * strength)});
  };
  gildedHills(h * 0.8f, h * 0.16f, seed + 2, 0.7f);
  pagoda(c, {w * 0.62f, h * 0.73f}, h / 1150, faded(ink::gold, 0.3f));
  gildedHills(h * 0.92f, h * 0.16f, seed + 11, 0.85f);
  gildedHills(h * 1.04f, h * 0.15f, seed + 23, 1);

  for (int i = 0; i < 3; ++i) {  // cranes
    Vec2 at{w * (0.2f + 0.3f * float(i) + 0.08f * chance(i, 31)), h * (0.12f + 0.1f * chance(i, 33))};
    float size = 0.9f + 0.5f * chance(i, 35);
    Tone gold = faded(ink::gold, 0.28f);
    crane(c, at, size, gold);
  }

  vignette(c, o.size, 0.5f, tone(0x080403));
}

// Inside a hall: beams, pillars, a round window with the evening in it, boards.
void room(Canvas& c, const Options& o) {
  float w = o.w();
  float h = o.h();
  float floor = h * 0.66f;
  Tone wood = o.tone(tone(0x5a3826));
  const Mood& outside = moodOf(o);

  c.wash({0, 0, w, floor}, [=](Vec2 p) {
    return lit(mix(lit(wood, 0.62f), paler(wood, 0.06f), p.y / floor),
               0.85f + 0.3f * clouds(p.x * 0.03f, p.y * 0.006f, 3));
  });

  Vec2 m{w / 2, h * 0.34f};  // the window
  float r = std::min(w * 0.3f, h * 0.2f);
  c.paint([=](Vec2 p) { return disc(p, m, r + 16); }, tone(0x1c100a));
  c.paint([=](Vec2 p) { return disc(p, m, r); },
          [=, &outside](Vec2 p, float d) {
            float down = (p.y - m.y + r) / (2 * r);
            float nearHills = 0.7f - 0.44f * clouds(p.x * 0.011f, 4.2f, 3);
            float farHills = 0.57f - 0.42f * clouds(p.x * 0.013f, 9.4f, 3);
            Tone view = mix(outside.sky, outside.horizon, down * 1.7f);
            if (down > farHills) view = mix(outside.middle, outside.horizon, (down - 0.3f) * 2.6f);
            if (down > nearHills) view = mix(outside.near, outside.foot, (down - 0.45f) * 2.2f);
            return mix(lit(view, 0.4f), view, smoothstep(0, 12, -d));
          });

  // the window's bars
  for (int i : {-2, -1, 1, 2}) {
    float half = std::sqrt(std::max(0.f, r * r - float(i * i) * r * r / 9));  // up to the window's edge
    float shift = float(i) * r / 3;
    c.stroke(Path{{m.x - half, m.y + shift}, {m.x + half, m.y + shift}}, even(3.4f), tone(0x2a160c));
    c.stroke(Path{{m.x + shift, m.y - half}, {m.x + shift, m.y + half}}, even(3.4f), tone(0x2a160c));
  }
  c.paint([=](Vec2 p) { return std::fabs(disc(p, m, r + 6.5f)) - 6.5f; },  // over the ends of the bars
          gradient(paler(ink::red, 0.05f), lit(ink::red, 0.5f), m.y - r, m.y + r));

  c.wash({0, floor, w, h - floor}, [=](Vec2 p) {  // boards that run to a point, and the light from the window on them
    float t = (p.y - floor) / (h - floor);
    float board = (p.x - w / 2) / (0.45f + 1.1f * t);
    constexpr float boardWidth = 62;
    float x = board + 9000;  // above 0 everywhere, as fmod() needs it
    bool isJoint = std::fabs(std::fmod(x, boardWidth) - boardWidth / 2) > boardWidth / 2 - 1.2f;
    float plank = std::floor(x / boardWidth);
    Tone colour = lit(wood, (0.9f + 0.24f * chance(int(plank), 3)) * (1.25f - 0.55f * t) *
                                (0.88f + 0.24f * clouds(board * 0.02f, p.y * 0.01f + plank, 3)));
    Vec2 fromLight{(p.x - w / 2) / (w * 0.34f), (p.y - floor - (h - floor) * 0.35f) / ((h - floor) * 0.4f)};
    float light = 1 - smoothstep(0, 1, length(fromLight));
    return mix(isJoint ? lit(colour, 0.45f) : colour, outside.horizon, light * 0.3f);
  });

  for (float x : {0.06f, 0.94f}) {  // pillars and lanterns
    c.draw(
        Path::rectangle({w * x - 22, -4, 44, floor + 26}),
        [=](Vec2 p) {
          float u = (p.x - w * x) / 22;
          return lit(ink::red, 1.05f - 0.5f * u * u - 0.2f * u);
        },
        2);
    c.draw(Path::rectangle({w * x - 30, floor + 14, 60, 22}),
           gradient(tone(0xc9bda2), tone(0x766c58), floor + 14, floor + 36), 1.8f);
    drawThing(c, "lantern", {w * (x < 0.5f ? x + 0.14f : x - 0.14f), h * 0.16f}, 84);
  }

  // a painted beam under the roof
  c.draw(Path::rectangle({-4, h * 0.03f, w + 8, 34}),
         gradient(town::beamTop, town::beamFoot, h * 0.03f, h * 0.03f + 34), 2);
  for (int i = 0; i * 46 < int(w); ++i) {
    Vec2 at{float(i) * 46 + 23, h * 0.03f + 17};
    c.paint([=](Vec2 p) { return std::fabs(p.x - at.x) * 0.6f + std::fabs(p.y - at.y) - 10; }, ink::gold);
    c.paint([=](Vec2 p) { return std::fabs(p.x - at.x) * 0.6f + std::fabs(p.y - at.y) - 7; }, tone(0x8f2a1c));
  }

  if (o.has("desks")) {  // for an exam, smaller towards the wall
    for (int row = 0; row < 3; ++row) {
      for (int i = -1; i <= 1; ++i) {
        float size = 0.7f + 0.2f * float(row);
        Canvas desk = c.placed({w / 2 + float(i) * 150 * size, floor + 40 + float(row * (row + 5)) * 15}, size);
        desk.shadow({0, 34}, {64, 8}, 0.5f);
        for (float x : {-46.f, 38.f}) desk.draw(Path::rectangle({x, 6, 8, 28}), lit(wood, 0.6f), 1.6f);
        desk.draw({{-46, -14}, {46, -14}, {56, 8}, {-56, 8}}, gradient(paler(wood, 0.2f), lit(wood, 0.8f), -14, 8),
                  1.8f);
        drawThing(desk, "brush", {0, -14}, 34);
      }
    }
  }

  vignette(c, o.size, 0.7f, ink::shadow);
  if (!o.text().empty()) {  // a board over the window
    float half = std::min(w * 0.26f, 150.f);
    float y = h * 0.09f;
    c.paint([=](Vec2 p) { return box(p, {w / 2, y + 12}, {half + 6, 36}, 4); }, ink::gold);
    c.paint([=](Vec2 p) { return box(p, {w / 2, y + 12}, {half, 30}, 2); },
            gradient(tone(0x26323a), tone(0x10181c), y, y + 40));
    c.write(o.text(), {w / 2, y + 12}, {half * 0.42f, ink::lightGold, ink::gold});
  }
}

// Open ground for a battle, hills on the horizon.
void battlefield(Canvas& c, const Options& o) {
  const Mood& mood = moodOf(o);
  float w = o.w();
  float h = o.h();
  float seed = seedOf(o.number(1)) * 2.9f;
  float landTop = h * 0.26f;  // the y at which hills end and the ground begins

  sky(c, mood, landTop + 4, seed);
  mountains(c, {h * 0.19f, h * 0.12f, seed + 2, mood.far, mood.horizon, 0.75f, 0.0065f});
  mountains(c, {h * 0.235f, h * 0.12f, seed + 9, mood.middle, mood.foot, 0.95f, 0.006f});

  c.wash({0, landTop - 2, w, h - landTop + 2}, [&](Vec2 p) {
    float t = (p.y - landTop) / (h - landTop);
    Tone ground = mix(paler(mood.earth, 0.12f), lit(mood.earth, 0.82f),
                      clouds(p.x * 0.008f + seed, p.y * 0.018f, 4) * 1.4f - 0.2f);
    ground = mix(ground, mood.near, 0.5f * smoothstep(0.48f, 0.68f, clouds(p.x * 0.011f + 9, p.y * 0.03f + seed, 3)));
    return lit(mix(mood.foot, ground, smoothstep(0, 0.08f, t)), 0.9f + 0.2f * clouds(p.x * 0.06f, p.y * 0.14f, 3));
  });
  mountains(c, {h * 0.272f, h * 0.065f, seed + 31, mood.near, mood.foot, 1, 0.008f});

  Tone blade = faded(lit(mood.leaves, 0.8f), 0.85f);  // of grass
  for (int i = 0; i < 230; ++i) {
    Vec2 p{w * chance(i, 5), landTop + 12 + (h - landTop) * chance(i, 6)};
    float height = (3 + 6 * chance(i, 7)) * (0.7f + 0.7f * (p.y - landTop) / (h - landTop));
    for (float lean : {-0.5f, 0.f, 0.5f})
      c.stroke(Path{p, {p.x + lean * height, p.y - height}}, tapered(1.5f, 1, 0.2f), blade);
  }

  for (int i = 0; i < 12; ++i) {
    rock(c, {w * chance(i, 41), landTop + 24 + (h - landTop) * chance(i, 42)}, 0.5f + 0.5f * chance(i, 43),
         lit(mood.earth, 0.85f));
  }

  vignette(c, o.size, 0.5f);
}

// A red light along the edges of the screen: an attack is under way.
void alarm(Canvas& c, const Options& o) {
  c.wash([=](Vec2 p) {
    float edge = std::min(std::min(p.x, o.w() - p.x), std::min(p.y, o.h() - p.y)) +
                 6 * (clouds(p.x * 0.02f, p.y * 0.02f, 2) - 0.4f);
    return faded(mix(tone(0xff5a2a), tone(0xc01808), within01(edge / 16)), 0.95f * (1 - smoothstep(0, 30, edge)));
  });
}

// Old paper with faint hills, a pagoda and cranes.
void parchment(Canvas& c, const Options& o) {
  float w = o.w();
  float h = o.h();
  c.wash([=](Vec2 p) {
    return lit(mix(tone(0xe4d2a8), tone(0xccb27f), p.y / h), 0.96f + 0.08f * clouds(p.x * 0.03f, p.y * 0.03f, 4));
  });

  mountains(c,
            {h * 0.9f, h * 0.12f, 34, tone(0xa5ab8c), faded(tone(0xcdb482), 0), 0.35f, 0.005f, tone(0x5a6a5a, 0.25f)});
  pagoda(c, {w * 0.6f, h * 0.797f}, h / 1300, tone(0x5a6a5a, 0.3f));
  mountains(c,
            {h * 0.98f, h * 0.12f, 39, tone(0x86977f), faded(tone(0xc9af7c), 0), 0.45f, 0.005f, tone(0x4a5a4e, 0.3f)});
  for (int i = 0; i < 3; ++i)
    crane(c, {w * (0.32f + 0.1f * float(i)), h * (0.68f - 0.022f * float(i * (3 - i)))}, 0.75f, tone(0x5a6a5a, 0.24f));
}

// A flowering plum that reaches in from the lower right: for letters and other sheets with little on them.
void plum(Canvas& c, const Options& o) {
  constexpr Tone bark = tone(0x5a4436, 0.85f);
  constexpr Tone pink = tone(0xd9707c);
  constexpr Tone heart = tone(0x8a2a38);
  Canvas in = c.placed({o.w(), o.h()}, o.w() / 320);  // from the corner where it grows

  // the branches
  in.stroke(line({{4, -50}, {-60, -66}, {-110, -104}, {-168, -112}, {-236, -150}}),
            tapered(13, 1, 0.15f).trembling(0.3f), bark);
  in.stroke(line({{-70, -70}, {-96, -120}, {-130, -166}, {-136, -200}}), tapered(7, 1, 0.2f).trembling(0.3f), bark);
  in.stroke(line({{-150, -111}, {-196, -92}, {-238, -96}}), tapered(5, 1, 0.2f).trembling(0.3f), bark);
  in.stroke(line({{-30, -58}, {-70, -34}, {-128, -30}}), tapered(6, 1, 0.2f).trembling(0.3f), bark);

  constexpr Vec2 flowers[] = {{-236, -152}, {-176, -118}, {-120, -96}, {-134, -200}, {-112, -148},
                              {-238, -96},  {-196, -90},  {-126, -30}, {-78, -36},   {-60, -78}};
  constexpr Vec2 buds[] = {{-252, -168}, {-210, -140}, {-146, -178}, {-254, -84}, {-148, -24}, {-98, -52}};
  for (Vec2 at : buds) in.paint(Path::oval(at, {4.5f, 5.5f}), pink);

  for (size_t i = 0; i < std::size(flowers); ++i) {
    float size = 0.8f + 0.5f * chance(int(i), 41);
    float turn = 6 * chance(int(i), 43);
    for (int petal = 0; petal < 5; ++petal) {
      float angle = turn + float(petal) * float(M_PI) * 0.4f;
      Vec2 at = flowers[i] + Vec2{std::cos(angle), std::sin(angle)} * (7.5f * size);
      in.paint(Path::oval(at, {6.6f * size, 6.6f * size}), lit(pink, 0.8f));
      in.paint(Path::oval(at, {5.6f * size, 5.6f * size}), paler(pink, 0.45f));
    }
    in.paint(Path::oval(flowers[i], {3 * size, 3 * size}), heart);
  }
}

// The air at the top of the world map: golden in autumn, white in winter.
void season(Canvas& c, const Options& o) {
  Tone air = o.has("winter") ? tone(0xeaf3f8) : tone(0xe0a050);
  c.wash([=](Vec2 p) { return faded(air, 0.42f * (1 - smoothstep(0, 1, p.y / o.h()))); });
}

constexpr Look kLooks[] = {{"alarm", alarm},
                           {"parchment", parchment},
                           {"season", season, "autumn winter"},
                           {"plum", plum},
                           {"scenery", scenery, "MOOD city lake low"},
                           {"lacquer", lacquer, "COLOUR"},
                           {"room", room, "MOOD COLOUR desks"},
                           {"battlefield", battlefield, "MOOD"}};

}  // namespace

bool isMood(std::string_view name) { return std::ranges::count(kMoods, name, &Mood::name) > 0; }

std::span<const Look> landscapeLooks() { return kLooks; }

}  // namespace paint
