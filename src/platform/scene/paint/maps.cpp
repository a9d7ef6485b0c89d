// The ground of the home city in ten tiles, the floor of the world map, and what lies on it.
#include "platform/scene/paint/look.h"
#include "platform/scene/paint/scenery.h"

namespace paint {

namespace {

using namespace town;

// ---- The home city

// 2560 x 1536 units, five tiles wide and two high. Layouts place the buildings on these feet, y from the upper edge.
struct Place {
  int type;  // of its building: buildings.cpp lists them
  Vec2 at;
};
constexpr int kPalace = 1, kShipyard = 21;  // types; the one after the shipyard lies on water, too
constexpr Place kPlaces[] = {{1, {560, 650}},   {9, {345, 850}},    {9, {170, 1130}},  {10, {355, 1040}},
                             {12, {1520, 540}}, {13, {180, 740}},   {14, {770, 1045}}, {15, {945, 740}},
                             {7, {165, 930}},   {7, {955, 1130}},   {11, {960, 940}},  {8, {250, 560}},
                             {16, {765, 1225}}, {17, {775, 860}},   {18, {365, 1225}}, {19, {560, 860}},
                             {20, {875, 560}},  {21, {1195, 1010}}, {22, {1320, 1130}}};

constexpr int kFields = 42;  // the mint, six farms in a row, and five rows of seven
// Where a field lies. They are counted from 1.
Vec2 fieldSlot(int index) {
  if (index == 1) return {1530, 700};
  if (index < 8) return {1690 + float(index - 2) * 135, 700};
  int i = index - 8;
  return {1500 + float(i % 7) * 145 + float(i / 7 & 1) * 40, 850 + float(i / 7) * 145};
}

constexpr Size kLand{2560, 1536};
constexpr float kNorthWall = 392, kSouthWall = 1320;  // y
constexpr float kGate = 560;                          // x, in the south wall
const Path kWallLine{{92, kNorthWall}, {1030, kNorthWall}, {1104, kSouthWall}, {22, kSouthWall}};
// The wall's stone in the light and in the shade.
constexpr Tone kWallLight = tone(0xd2c6ac), kWallShade = tone(0x857a64);

// Negative in the water.
float distanceToRiver(Vec2 p) {
  float x = 1290 + 62 * std::sin(p.y * 0.0052f + 0.4f) + 22 * std::sin(p.y * 0.015f);
  return std::fabs(p.x - x) - (40 + p.y * 0.022f) + 12 * (noise(p.x * 0.03f, p.y * 0.03f) - 0.5f);
}

// To the nearest road; negative on it.
float distanceToRoad(Vec2 p) {
  auto toPiece = [&](Vec2 a, Vec2 b) {  // from the place to a straight piece of road
    Vec2 piece = b - a;
    Vec2 q = p - a;
    float t = within01((q.x * piece.x + q.y * piece.y) / (piece.x * piece.x + piece.y * piece.y));
    return length(q - piece * t);
  };
  float toMiddle = std::min({toPiece({kGate, 660}, {kGate, 1560}), toPiece({110, 895}, {1480, 895}),
                             toPiece({1470, 895}, {1470, 560}), toPiece({200, 1160}, {930, 1160}),
                             toPiece({220, 640}, {910, 640}), toPiece({1470, 770}, {2460, 770})});
  return toMiddle - 15 + 6 * (noise(p.x * 0.05f, p.y * 0.05f) - 0.5f);
}

bool isInsideWall(Vec2 p, float margin) {
  float t = (p.y - kNorthWall) / (kSouthWall - kNorthWall);
  float west = 92 - 70 * t;  // the sides of kWallLine
  float east = 1030 + 74 * t;
  return p.y > kNorthWall + margin && p.y < kSouthWall - margin && p.x > west + margin && p.x < east - margin;
}

void cityGround(Canvas& c) {
  c.wash([](Vec2 p) {
    float growth = clouds(p.x * 0.005f, p.y * 0.0065f, 4);
    float grain = clouds(p.x * 0.05f, p.y * 0.05f, 2);

    // earth and grass, the trodden ground within the wall, the road, the river between its banks
    Tone ground = mix(tone(0xdcc994), tone(0x86a063), smoothstep(0.32f, 0.6f, growth) * 0.9f);
    float fromRiver = distanceToRiver(p);
    float fromRoad = distanceToRoad(p);
    if (isInsideWall(p, 0))
      ground = mix(tone(0xe4d3a4), tone(0xcdb98a), clouds(p.x * 0.015f, p.y * 0.015f, 3) * 1.3f - 0.2f);
    ground = lit(ground, 0.9f + 0.2f * grain);
    if (fromRoad < 0) ground = lit(mix(tone(0xf0e1b8), tone(0xd6bf8a), 1 + fromRoad / 9), 0.94f + 0.12f * grain);
    if (std::fabs(fromRoad) < 1.4f) ground = mix(ground, tone(0x7a6238), 0.55f * noise(p.x * 0.07f, p.y * 0.07f));
    if (fromRiver < 30) ground = mix(ground, tone(0xd8c690), 0.6f * (1 - std::max(fromRiver, 0.f) / 30));
    if (fromRiver < 0) {
      ground = mix(tone(0x97c2b4), tone(0x2f6c78), -fromRiver / 30);
      float wave = std::fabs(noise(p.x * 0.05f + 2 * noise(p.x * 0.02f, p.y * 0.02f), p.y * 0.08f) - 0.5f);
      if (wave < 0.022f && noise(p.x * 0.03f, p.y * 0.06f) > 0.5f) ground = mix(ground, tone(0xf3f6e6), 0.5f);
    }
    return std::fabs(fromRiver) < 1.6f ? mix(ground, tone(0x24413f), 0.7f) : ground;
  });
}

// A wall from one foot to the other. One that runs up the picture is a narrow strip.
void wallPiece(Canvas& c, Vec2 a, Vec2 b, float height) {
  Rect around{std::min(a.x, b.x) - 20, std::min(a.y, b.y) - height - 20, std::fabs(a.x - b.x) + 40,
              std::fabs(a.y - b.y) + height + 40};
  if (!c.area().overlaps(around)) return;

  bool runsAcross = std::fabs(a.x - b.x) > std::fabs(a.y - b.y);
  Path face = runsAcross ? Path{{a.x, a.y - height}, {b.x, b.y - height}, b, a}
                         : Path{{a.x - 11, a.y - height}, {a.x + 11, a.y - height}, {b.x + 11, b.y}, {b.x - 11, b.y}};

  c.draw(
      face,
      [=](Vec2 p) {
        bool isJoint = std::fmod(p.y, 9.f) < 1.2f || std::fmod(p.x + float(int(p.y / 9) & 1) * 9, 18.f) < 1.1f;
        float shade = (p.y - a.y + height) / height;  // darker towards the foot
        if (!runsAcross) {                            // or, in a wall that runs up the map, towards both sides
          float middle = a.x + (b.x - a.x) * (p.y - a.y) / (b.y - a.y);
          shade = within01(std::fabs(p.x - middle) / 12);
        }
        return lit(mix(kWallLight, kWallShade, shade), isJoint ? 0.8f : 1);
      },
      2.2f);

  if (!runsAcross) return;
  // battlements
  for (float x = a.x + 4; x < b.x - 10; x += 20) {
    float y = a.y + (b.y - a.y) * (x - a.x) / (b.x - a.x) - height;
    c.draw(Path::rectangle({x, y - 8, 11, 9}), tone(0xdccfb4), 1.4f);
  }
}

enum Kind { TREE, PINE, COTTAGE, ROCK };
struct Feature {
  Vec2 at;
  Kind kind;
};

// Houses within the wall, woods around it, from the back to the front.
std::vector<Feature> housesAndTrees() {
  std::vector<Feature> features;
  auto isFree = [](Vec2 p, float room) {
    for (auto& place : kPlaces) {
      const float half = place.type == kPalace ? 165 : 104;
      if (std::fabs(p.x - place.at.x) < half + room && p.y > place.at.y - 105 && p.y < place.at.y + 34 + room)
        return false;
    }
    for (int i = 1; i <= kFields; ++i) {
      const Vec2 field = fieldSlot(i);
      if (std::fabs(p.x - field.x) < 72 + room && p.y > field.y - 62 && p.y < field.y + 26) return false;
    }
    return distanceToRiver(p) > 14 + room && distanceToRoad(p) > 6 + room;
  };

  // within the wall
  for (int i = 0; i < 250; ++i) {
    Vec2 p{40 + 1020 * chance(i, 61), 440 + 850 * chance(i, 62)};
    if (!isInsideWall(p, 34) || !isFree(p, 24)) continue;
    const bool isCrowded = std::ranges::any_of(
        features, [&](const Feature& f) { return std::fabs(f.at.x - p.x) < 62 && std::fabs(f.at.y - p.y) < 34; });
    if (!isCrowded) features.push_back({p, chance(i, 63) < 0.72f ? COTTAGE : TREE});
  }

  // woods outside of it
  for (int i = 0; i < 900; ++i) {
    // chance() repeats after 256, so each 256 places take another row of it.
    Vec2 p{kLand.width * chance(i, 71 + i / 256), 330 + (kLand.height - 330) * chance(i, 81 + i / 256)};
    if (isInsideWall(p, -30) || !isFree(p, 4) || clouds(p.x * 0.005f, p.y * 0.0065f) < 0.43f) continue;
    const Kind plant = i % 4 == 0 ? PINE : TREE;
    features.push_back({p, i % 19 == 0 ? ROCK : plant});
  }

  std::sort(features.begin(), features.end(), [](const Feature& a, const Feature& b) { return a.at.y < b.at.y; });
  return features;
}

void cityTile(Canvas& canvas, const Options& o) {
  int tile = std::clamp(o.number(1), 1, 10) - 1;
  Canvas c = canvas.placed({-o.w() * float(tile % 5), -o.h() * float(tile / 5)});
  Rect seen = c.area();
  auto isNear = [&](Vec2 p, float reach) {  // whether something of this size is seen in the tile
    return seen.overlaps({p.x - reach, p.y - reach * 1.5f, 2 * reach, reach * 2});
  };

  cityGround(c);

  // Hills close the view to the north.
  if (seen.y < 400) {
    c.wash({seen.x, 0, seen.width, 330}, [](Vec2 p) { return faded(tone(0xf6eacb), 1 - smoothstep(150, 320, p.y)); });
    mountains(c, {190, 170, 3.1f, tone(0x86aeb2), tone(0xeee6c8), 0.8f, 0.0042f});
    mountains(c, {258, 170, 8.4f, tone(0x34748a), tone(0xdad9b0), 0.95f, 0.0037f});
    mountains(c, {326, 130, 21.7f, tone(0x2f7d62), tone(0xd9d09a), 1, 0.0045f});
  }

  for (auto& place : kPlaces) {  // trodden earth before the doors
    const float half = place.type == kPalace ? 165 : 100;
    const float reach = half + 30;
    if (isNear(place.at, reach) && place.type < kShipyard) {
      c.paint(
          {place.at.x - reach, place.at.y - 60, 2 * reach, 90},
          [&](Vec2 p) {
            return oval(p, {place.at.x, place.at.y - 10}, {half, 32}) + 8 * (noise(p.x * 0.04f, p.y * 0.06f) - 0.5f);
          },
          tone(0xefdfb2, 0.75f), 16);
    }
  }

  for (int i = 1; i <= kFields; ++i) {
    const Vec2 f = fieldSlot(i);
    if (!isNear(f, 90)) continue;
    c.paint(
        {f.x - 90, f.y - 60, 180, 90},
        [=](Vec2 p) { return oval(p, {f.x, f.y - 14}, {66, 26}) + 7 * (noise(p.x * 0.05f, p.y * 0.07f) - 0.5f); },
        tone(0xd8c48a, 0.7f), 10);
  }

  const auto& corner = kWallLine.points();  // clockwise from the upper left
  wallPiece(c, corner[0], corner[1], 26);
  wallPiece(c, corner[0], corner[3], 26);
  wallPiece(c, corner[1], corner[2], 26);

  for (const Feature& f : housesAndTrees()) {
    if (!isNear(f.at, 60)) continue;
    int seed = int(f.at.x + f.at.y) & 255;
    float size = 1.15f + 0.5f * chance(seed, 9);
    if (f.kind == TREE) tree(c, f.at, size, chance(seed, 4) > 0.84f ? tone(0xc47c35) : tone(0x568a58));
    if (f.kind == PINE) pine(c, f.at, size);
    if (f.kind == COTTAGE)
      cottage(c, f.at, 1 + 0.25f * chance(seed, 5), chance(seed, 6) > 0.7f ? brownTiles : tone(0x5c646b));
    if (f.kind == ROCK) rock(c, f.at, size);
  }

  // The bridge to the fields.
  if (isNear({1330, 895}, 140)) {
    c.draw(
        rounded(
            {{1200, 884}, {1290, 858}, {1380, 858}, {1460, 884}, {1460, 912}, {1380, 890}, {1290, 890}, {1200, 912}}),
        gradient(tone(0xdccfb4), tone(0x94896f), 858, 912), 2);
    for (int i = 0; i < 12; ++i) {
      c.draw(Path::rectangle({1216 + float(i) * 20, 856 + 20 * std::fabs(float(i) / 5.5f - 1), 4, 11}), tone(0xc9bda2),
             1);
    }
  }

  // the south wall, towers at the corners, the gate
  wallPiece(c, corner[3], {kGate - 62, kSouthWall}, 44);
  wallPiece(c, {kGate + 62, kSouthWall}, corner[2], 44);
  for (Vec2 tower : corner) {
    if (isNear(tower, 70)) {
      c.draw(Path::rectangle({tower.x - 24, tower.y - 62, 48, 66}),
             gradient(kWallLight, kWallShade, tower.y - 62, tower.y), 2);
      roof(c, {tower.x, tower.y - 60}, 40, 24, slate, plainTrim);
    }
  }
  if (isNear({kGate, kSouthWall}, 130)) {
    c.draw(Path{{kGate - 66, 1252}, {kGate + 66, 1252}, {kGate + 72, 1326}, {kGate - 72, 1326}},
           gradient(tone(0xd6cab0), kWallShade, 1252, 1326), 2.4f);
    c.draw(rounded({{kGate - 21, 1326}, {kGate - 22, 1290}, {kGate, 1272}, {kGate + 22, 1290}, {kGate + 21, 1326}}),
           tone(0x21140e), 2);
    hall(c, {kGate, 1254}, 48, 24, 3);
    roof(c, {kGate, 1232}, 74, 34, goldTiles, ink::lightGold);
  }
}

// ---- The world

// The value of a field that repeats at the edges of the picture, so that neighbours join without a seam.
template <class Field>
float seamless(const Field& field, Vec2 p, Size size) {
  float x = smoothstep(size.width * 0.8f, size.width, p.x);
  float y = smoothstep(size.height * 0.75f, size.height, p.y);
  float here = field(p);
  if (x > 0) here += (field({p.x - size.width, p.y}) - here) * x;
  if (y <= 0) return here;
  float above = field({p.x, p.y - size.height});
  if (x > 0) above += (field({p.x - size.width, p.y - size.height}) - above) * x;
  return here + (above - here) * y;
}

void worldGround(Canvas& c, const Options& o) {
  enum { AUTUMN = 3, WINTER };
  int season = o.number(1);
  Tone earth = tone(0xd9c78e);
  Tone grass = tone(0x84a35f);

  if (season == AUTUMN) {
    earth = tone(0xdab877);
    grass = tone(0xb88a45);
  }
  if (season == WINTER) {
    earth = tone(0xe3e6e2);
    grass = tone(0xb9cbcf);
  }

  c.wash([&, size = o.size](Vec2 p) {
    float growth = seamless([](Vec2 q) { return clouds(q.x * 0.0075f + 50, q.y * 0.013f + 50, 4); }, p, size);
    float grain = seamless([](Vec2 q) { return clouds(q.x * 0.06f + 90, q.y * 0.08f + 90, 2); }, p, size);
    return lit(mix(earth, grass, smoothstep(0.34f, 0.6f, growth)), 0.88f + 0.24f * grain);
  });

  Tone blade = lit(grass, 0.66f);
  for (int i = 0; i < 240; ++i) {
    Vec2 p{14 + (o.w() - 28) * chance(i, 31), 14 + (o.h() - 24) * chance(i, 32)};
    for (float s : {-2.4f, 0.f, 2.4f})
      c.stroke(Path{p, {p.x + s, p.y - 6}}, tapered(1.3f, 1, 0.2f), faded(blade, 0.7f));
  }
}

// The edges of the tiles, four to a picture each way; shown while the map is dragged.
void worldGrid(Canvas& c, const Options& o) {
  constexpr float tileCorner = 147;  // x of one in this picture, which WorldMapFloor shifts against the tiles
  float w = o.w() / 4;
  float h = o.h() / 4;
  c.wash([=](Vec2 p) {
    float u = (p.x - tileCorner) / w;
    float v = (o.h() - p.y - 1) / h;
    // How far the next edges are: one falls to the right, the other one rises.
    float toFalling = std::fabs(u + v - std::round(u + v));
    float toRising = std::fabs(u - v - std::round(u - v));
    return tone(0xfff3cf, 0.5f * (1 - smoothstep(0.004f, 0.011f, std::min(toFalling, toRising))));
  });
}

// One tile that nobody may attack, by its place in the area: corners, edges, inside.
void safeTile(Canvas& c, const Options& o) {
  float w = o.w() / 2;
  float h = o.h() / 2;
  int place = o.number(5) - 1;
  int column = place % 3;  // the columns and rows 0 and 2 lie at the area's edges
  int row = place / 3;

  c.wash([=](Vec2 p) {
    // The map's x runs to the upper right, its y to the upper left.
    float u = (p.x - w) / w;
    float v = (h - p.y) / h;
    float along = (u + v) / 2;
    float across = (v - u) / 2;
    if (std::fabs(u) + std::fabs(v) > 1) return Tone{};

    float edge = 1;
    if (column == 0) edge = std::min(edge, along + 0.5f);
    if (column == 2) edge = std::min(edge, 0.5f - along);
    if (row == 0) edge = std::min(edge, across + 0.5f);
    if (row == 2) edge = std::min(edge, 0.5f - across);
    return mix(tone(0xf6dd97, 0.95f), tone(0x58b08a, 0.22f), smoothstep(0.02f, 0.05f, edge));
  });
}

// The road of a march: dashes that lead to the left end.
void marchRoad(Canvas& c, const Options& o) {
  Tone base = paler(o.tone(ink::red), 0.25f);
  for (float x = 4; x < o.w() - 10; x += 22) {
    float m = o.h() / 2;
    c.paint(Path{{x, m}, {x + 7, 1}, {x + 15, 1}, {x + 8, m}, {x + 15, o.h() - 1}, {x + 7, o.h() - 1}},
            tone(0x1c100a, 0.6f));
    c.paint(Path{{x + 2, m}, {x + 8, 2.4f}, {x + 12, 2.4f}, {x + 6, m}, {x + 12, o.h() - 2.4f}, {x + 8, o.h() - 2.4f}},
            base);
  }
}

// The whole world on an old map.
void miniMap(Canvas& c, const Options& o) {
  float w = o.w();
  float h = o.h();
  auto diamond = [=](Vec2 p) { return std::fabs(p.x / w * 2 - 1) + std::fabs(p.y / h * 2 - 1); };

  c.wash([=](Vec2 p) {
    float shore = diamond(p) + 0.16f * (clouds(p.x * 0.012f, p.y * 0.012f, 4) - 0.45f);
    float n = clouds(p.x * 0.009f + 4, p.y * 0.012f, 4);
    Tone ground = lit(mix(tone(0xe6d09a), tone(0x9aa868), smoothstep(0.36f, 0.62f, n)),
                      0.93f + 0.14f * clouds(p.x * 0.1f, p.y * 0.1f, 2));
    Tone sea = lit(mix(tone(0x9cc0b6), tone(0x3f7886), smoothstep(0.98f, 1.25f, shore)),
                   0.96f + 0.08f * noise(p.x * 0.04f, p.y * 0.2f));
    return mix(std::fabs(shore - 0.98f) < 0.008f ? tone(0x3a3222) : ground, sea, smoothstep(0.98f, 0.99f, shore));
  });

  // two rivers
  for (float y : {0.36f, 0.66f}) {
    std::vector<Vec2> course;
    for (int i = 0; i <= 9; ++i)
      course.push_back({w * (0.1f + 0.09f * float(i)), h * (y + 0.07f * std::sin(float(i) * 1.3f + y * 20))});
    c.stroke(line(course), tapered(7, 0.4f, 1.2f).trembling(0.3f), tone(0x2c5560));
    c.stroke(line(course), tapered(4.6f, 0.4f, 1.2f).trembling(0.3f), tone(0x6fa6ac));
  }

  constexpr Vec2 ranges[] = {{588, 352}, {372, 274}, {642, 298}, {312, 322}, {594, 208}, {530, 206}, {456, 262},
                             {336, 214}, {534, 478}, {426, 160}, {216, 268}, {768, 268}, {330, 436}};
  for (Vec2 range : ranges) {  // in a picture of 960 x 600, clear of towns and rivers
    for (auto [x, y, size] : {std::tuple{-13.f, -3.f, 11.f}, {12.f, -1.f, 13.f}, {0.f, 5.f, 16.f}}) {
      Vec2 p{range.x / 960 * w + x, range.y / 600 * h + y};
      size *= 0.8f + 0.4f * chance(int(p.x), int(p.y));
      c.draw(rounded({{p.x - size, p.y},
                      {p.x - size * 0.4f, p.y - size},
                      {p.x, p.y - size * 1.25f},
                      {p.x + size * 0.5f, p.y - size * 0.7f},
                      {p.x + size, p.y}}),
             gradient(tone(0x3f7d78), tone(0xd6ca94), p.y - size * 1.2f, p.y), 1.1f);
    }
  }

  vignette(c, o.size, 0.5f);
}

// The entrance of a chapter: a wide view, darker where its name stands.
void chapter(Canvas& c, const Options& o) {
  static constexpr std::string_view moods[] = {"day", "dawn", "autumn", "dusk", "winter", "night"};
  int id = o.number(1);
  Options view{{o.w(), o.h() * 1.7f},
               {std::string(o.has("fire") ? "fire" : moods[size_t(id) % 6]), std::to_string(id + 2), "low"}};
  Canvas in = c.placed({0, -o.h() * 0.5f});
  lookNamed("scenery")->paint(in, view);
  c.wash([=](Vec2 p) { return tone(0x140a06, 0.6f * (1 - smoothstep(0.35f, 0.8f, p.x / o.w()))); });

  Vec2 m = o.centre();
  auto frame = [=](float margin, float corner) {
    return [=](Vec2 p) { return box(p, m, {m.x - margin, m.y - margin}, corner); };
  };
  c.paint(rim(frame(2, 4), 3.2f), gradient(ink::lightGold, ink::deepGold, 0, o.h()));
  c.paint(rim(frame(6, 2), 1), faded(ink::lightGold, 0.6f));
}

// The way through a chapter, painted on two halves: "chapterMap CHAPTER HALF". Layouts set its twelve towns on this road.
void chapterMap(Canvas& canvas, const Options& o) {
  int id = o.number(1);
  int half = o.word(1) == "2" ? 1 : 0;  // 1 is the right one
  float w = o.w() * 2;
  float h = o.h();
  float seed = float(id) * 7.3f;
  Canvas c = canvas.placed({-o.w() * float(half), 0});
  Rect seen = c.area();

  bool isAutumn = id % 3 == 2;
  Tone grass = tone(0x9db3a8);
  if (id % 3 == 1) grass = tone(0x86a262);
  if (isAutumn) grass = tone(0xb9954c);

  constexpr Vec2 stops[] = {{-0.06f, 0.8f}, {0.07f, 0.7f},   {0.2f, 0.65f},   {0.095f, 0.48f}, {0.205f, 0.325f},
                            {0.34f, 0.26f}, {0.41f, 0.435f}, {0.33f, 0.625f}, {0.475f, 0.7f},  {0.615f, 0.635f},
                            {0.6f, 0.415f}, {0.735f, 0.28f}, {0.87f, 0.46f},  {1.06f, 0.4f}};
  std::vector<Vec2> course;
  for (Vec2 stop : stops) course.push_back({w * stop.x, h * stop.y});

  auto toRoad = [&course](Vec2 p) {  // how far a place lies from it
    float nearest = 1e9f;
    for (size_t i = 1; i < course.size(); ++i) {
      Vec2 piece = course[i] - course[i - 1];
      Vec2 q = p - course[i - 1];
      float t = std::clamp((q.x * piece.x + q.y * piece.y) / (piece.x * piece.x + piece.y * piece.y), 0.f, 1.f);
      nearest = std::min(nearest, std::hypot(q.x - piece.x * t, q.y - piece.y * t));
    }
    return nearest;
  };

  c.wash([=](Vec2 p) {
    float n = clouds(p.x * 0.005f + seed, p.y * 0.0065f);
    return lit(mix(tone(0xdcc994), grass, smoothstep(0.32f, 0.6f, n)),
               0.9f + 0.2f * clouds(p.x * 0.05f, p.y * 0.05f, 2));
  });
  c.stroke(line(course), even(33).trembling(0.12f), tone(0x9a8150));
  c.stroke(line(course), even(28).trembling(0.12f), tone(0xe6d3a0));

  for (int i = 0; i < 190; ++i) {  // from the back to the front
    Vec2 p{w * chance(i, 91 + id), h * (0.05f + 0.95f * float(i) / 190)};
    if (toRoad({p.x, p.y - 6}) < 46 || p.x < seen.x - 60 || p.x > seen.right() + 60) continue;
    if (clouds(p.x * 0.005f + seed, p.y * 0.0065f) < 0.42f && i % 6) continue;
    float size = 1.3f + 0.6f * chance(i, 93);
    if (i % 11 == 0) {
      cottage(c, p, 1.3f, i & 1 ? brownTiles : slate);
    } else if (i % 7 == 0) {
      rock(c, p, size * 1.3f);
    } else if (i % 3 == 0) {
      pine(c, p, size);
    } else {
      tree(c, p, size, isAutumn ? tone(0xc8772f) : tone(0x568a58));
    }
  }

  c.wash(seen, [=](Vec2 p) {  // darker at the edges of the whole map
    float outwards = std::max(std::fabs(p.y / h * 2 - 1), std::fabs(p.x / w * 2 - 1));
    return tone(0x2a1608, 0.5f * smoothstep(0.6f, 1, outwards));
  });
}

constexpr Look kLooks[] = {{"chapterMap", chapterMap}, {"cityTile", cityTile},      {"worldGround", worldGround},
                           {"worldGrid", worldGrid},   {"tile", safeTile},          {"road", marchRoad, "COLOUR"},
                           {"miniMap", miniMap},       {"chapter", chapter, "fire"}};

}  // namespace

std::span<const Look> mapLooks() { return kLooks; }

}  // namespace paint
