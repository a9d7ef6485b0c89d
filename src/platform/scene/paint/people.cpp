// People: heads that can be told apart by their number, generals and advisers at half and full length.
#include "platform/scene/paint/look.h"

namespace paint {

namespace {

enum class Hat { Knot, Crown, Scarf, Official, Helmet, Winged, Bandana, Buns, HairPins };
enum class Beard { None, Moustache, Goatee, Full, Long };

constexpr Tone kBlackHair = tone(0x1e1714);

// Heroes whom everybody knows, by number: they look as everybody knows them.
struct Famous {
  int id;
  Hat hat;
  Beard beard;
  Tone robe, skin;
  float fierceness;  // of the brows
  std::string_view weapon;
  Tone hair = kBlackHair;
  enum { Nothing, Female, OneEyed } trait = Nothing;
};
constexpr Tone kFairSkin = tone(0xf0c9a0);
constexpr Tone kTannedSkin = tone(0xdba77a);
constexpr Tone kDuskySkin = tone(0xb47c56);
constexpr Tone kRuddySkin = tone(0xc4604a);
constexpr Famous kFamous[] = {
    {7, Hat::HairPins, Beard::None, tone(0x3f7f8f), kFairSkin, -0.3f, "bow", kBlackHair, Famous::Female},  // 王异
    {13, Hat::Helmet, Beard::Moustache, tone(0x2f5f94), kTannedSkin, 0.6f, "bow"},                         // 夏侯渊
    {16, Hat::Helmet, Beard::Goatee, tone(0x6f4d8c), kFairSkin, 0.7f, "halberd"},                          // 张辽
    {17, Hat::Helmet, Beard::None, tone(0xdfe6ea), kFairSkin, 0.3f, "spear"},                              // 赵云
    {18, Hat::Winged, Beard::None, tone(0xa93a28), kFairSkin, 1, "halberd"},                               // 吕布
    {19, Hat::Scarf, Beard::Long, tone(0x2f7a4a), kRuddySkin, 0.9f, "glaive"},                             // 关羽
    {20, Hat::Knot, Beard::Full, tone(0x3f4048), kDuskySkin, 1.3f, "spear", tone(0x14100e)},               // 张飞
    {21, Hat::Winged, Beard::None, tone(0xe2cf9c), kFairSkin, 0.5f, "spear"},                              // 马超
    {22, Hat::Helmet, Beard::Long, tone(0xb9832e), kTannedSkin, 0.4f, "bow", tone(0xd8d3c8)},              // 黄忠
    {23, Hat::Crown, Beard::None, tone(0xb8433a), kFairSkin, 0.1f, "fan"},                                 // 周瑜
    {24, Hat::Bandana, Beard::None, tone(0xc0392a), kFairSkin, 0.8f, "spear"},                             // 孙策
    {25, Hat::Bandana, Beard::Moustache, tone(0x5a5048), kDuskySkin, 1.2f, "mace"},                        // 典韦
    {26, Hat::Knot, Beard::Full, tone(0x9a6a2e), kTannedSkin, 1, "hammer"},                                // 许褚
    {27, Hat::Official, Beard::None, tone(0x5a7f5a), kFairSkin, 0, "fan"},                                 // 陆逊
    {29, Hat::Helmet, Beard::Moustache, tone(0x3a4a6a), kTannedSkin, 1, "sabre", kBlackHair,
     Famous::OneEyed},  // 夏侯惇
};

struct Person {
  bool isFemale = false, isArmoured = true;
  Tone robe, skin, hair;
  Hat hat = Hat::Helmet;
  Beard beard = Beard::None;
  float fierceness = 0;                 // of the brows
  float headWidth = 1, eyeOpening = 1;  // factors
  bool isOneEyed = false;
  std::string_view weapon;  // on the back

  // The person behind a number is always the same one.
  Person(int id, const Options& o) {
    uint32_t seed = uint32_t(id);
    auto pick = [&](size_t choices) {  // one of them, counted from 0; each draw mixes all bits anew
      seed += 0x9e3779b9;
      uint32_t mixed = (seed ^ seed >> 16) * 0x85ebca6b;
      mixed = (mixed ^ mixed >> 13) * 0xc2b2ae35;
      return uint32_t((uint64_t(mixed ^ mixed >> 16) * choices) >> 32);
    };

    constexpr Tone robes[] = {tone(0xa93a28), tone(0x2f6a8a), tone(0x2f7a5a), tone(0x6f4d8c),
                              tone(0xb9832e), tone(0x5a6470), tone(0xd8cdb8)};
    constexpr Tone skins[] = {tone(0xf0c9a0), tone(0xe9bd92), tone(0xdba77a), tone(0xc98f66)};
    constexpr Tone hairs[] = {tone(0x1e1714), tone(0x2a1d18), tone(0x3a2a22), tone(0xb9b4aa)};
    constexpr Hat fighters[] = {Hat::Helmet, Hat::Winged, Hat::Crown, Hat::Bandana, Hat::Helmet, Hat::Knot};
    constexpr Hat scholars[] = {Hat::Scarf, Hat::Official, Hat::Crown, Hat::Knot};

    isFemale = pick(5) == 0;
    isArmoured = pick(3) != 0;
    if (o.has("adviser")) isArmoured = false;
    if (o.has("male")) isFemale = false;
    if (o.has("female")) isFemale = true;

    // Pictures of women take the first two skins, and no grey hair.
    robe = o.tone(robes[pick(std::size(robes))]);
    skin = skins[pick(isFemale ? 2 : std::size(skins))];
    hair = hairs[pick(isFemale ? 3 : std::size(hairs))];

    if (isFemale) {
      hat = pick(2) ? Hat::Buns : Hat::HairPins;
      fierceness = -0.3f;
      headWidth = 0.92f;
      eyeOpening = 1.25f;
    } else {
      hat = isArmoured ? fighters[pick(std::size(fighters))] : scholars[pick(std::size(scholars))];
      beard = Beard(pick(size_t(Beard::Long) + 1));
      fierceness = float(pick(100)) / 100;
      headWidth = 0.94f + 0.14f * float(pick(100)) / 100;
      eyeOpening = 0.8f + 0.35f * float(pick(100)) / 100;
    }

    if (!o.has("hero")) return;  // players, advisers and others have numbers of their own
    for (const Famous& f : kFamous) {
      if (f.id == id) {
        hat = f.hat;
        beard = f.beard;
        robe = f.robe;
        skin = f.skin;
        hair = f.hair;
        fierceness = f.fierceness;
        weapon = f.weapon;
        isFemale = f.trait == Famous::Female;
        isOneEyed = f.trait == Famous::OneEyed;
        isArmoured = weapon != "fan";  // scholars carry one
        headWidth = eyeOpening = 1;
      }
    }
  }
};

Path mirrored(const Path& path) { return path.moved({}, -1, 1); }

// A thing and its mirror image on the other side, filled or as lines.
template <class Colour>
void drawPair(Canvas& c, const Path& path, const Colour& colour, float line = 1.4f) {
  c.draw(path, colour, line);
  c.draw(mirrored(path), colour, line);
}

void strokePair(Canvas& c, const Path& line, const Brush& brush, Tone colour) {
  c.stroke(line, brush, colour);
  c.stroke(mirrored(line), brush, colour);
}

// Silk with woven roundels.
auto brocade(Tone base, float top, float bottom) {
  return [=, shade = shaded(base, top, bottom)](Vec2 p, float d) {
    constexpr float width = 15, height = 13;  // of the room for a roundel; every other row is shifted by half of it
    Vec2 q{p.x + 260, p.y + 260};             // above 0, as fmod() needs it
    bool isShifted = int(q.y / height) & 1;
    float x = std::fmod(q.x + (isShifted ? width / 2 : 0), width) - width / 2;
    float y = std::fmod(q.y, height) - height / 2;
    float ring = std::fabs(length({x, y}) - 3.4f);
    return mix(shade(p, d), ink::lightGold, 0.22f * (1 - smoothstep(0.5f, 1.3f, ring)));
  };
}

constexpr Tone kMetal = tone(0xbcc7cc);
constexpr Tone kBrass = tone(0xdca544);
constexpr Tone kWhite = tone(0xf6eedd);

void shoulders(Canvas& c, const Person& who, float bottom) {
  c.draw(rounded({{-9, 14},
                  {-20, 20},
                  {-40, 26},
                  {-49, 44},
                  {-52, bottom},
                  {52, bottom},
                  {49, 44},
                  {40, 26},
                  {20, 20},
                  {9, 14}}),
         brocade(who.robe, 14, 66), 1.8f);
  c.paint(Path{{-8, 8}, {8, 8}, {10, 22}, {0, 32}, {-10, 22}}, lit(who.skin, 0.82f));  // neck

  if (who.isArmoured) {  // a breastplate of scales
    c.draw(rounded({{-26, 27}, {0, 36}, {26, 27}, {31, bottom}, {-31, bottom}}), shaded(lit(kMetal, 0.72f), 26, bottom),
           1.5f);
    for (int row = 0; row < int((bottom - 38) / 6.5f); ++row) {
      for (int i = -3; i <= 3; ++i) {
        c.stroke(Path::oval({float(i) * 8 + (row & 1 ? 4.f : 0.f), 38 + float(row) * 6.5f}, {4, 4.4f}, 10, 170),
                 even(1.1f), tone(0x2c343a));
      }
    }

    // shoulder plates with a rim of brass
    drawPair(c, rounded({{20, 19}, {36, 20}, {50, 31}, {52, 47}, {39, 43}, {25, 34}}),
             shaded(mix(who.robe, kMetal, 0.25f), 18, 48), 1.7f);
    strokePair(c, line({{25, 33}, {39, 41}, {51, 45}}), tapered(2.4f, 0.8f, 0.8f), kBrass);
    strokePair(c, line({{30, 24}, {42, 30}, {48, 38}}), tapered(1.2f, 0.5f, 0.5f).trembling(0.2f), paler(kBrass, 0.3f));
    c.draw(Path::oval({0, 45}, {7, 7}), shaded(kBrass, 38, 52), 1.4f);  // a disc on the chest

    // a scarf in the colour of the robe
    c.draw(rounded({{-15, 16}, {-4, 27}, {4, 27}, {15, 16}, {19, 23}, {7, 36}, {-7, 36}, {-19, 23}}),
           shaded(who.robe, 14, 38), 1.4f);
  } else {  // a white shirt under a crossed collar
    Path collar = rounded({{-13, 12}, {-15, 22}, {3, 46}, {10, 70}, {1, 70}, {-6, 50}, {-22, 26}, {-20, 14}});
    c.draw(Path{{-11, 12}, {11, 12}, {5, 34}, {0, 40}, {-5, 34}}, kWhite, 0);
    c.paint(Path{{-7, 8}, {7, 8}, {6, 22}, {0, 29}, {-6, 22}}, lit(who.skin, 0.86f));
    c.draw(mirrored(collar), shaded(mix(who.robe, ink::black, 0.35f), 12, 70), 1.3f);
    c.draw(collar, shaded(mix(who.robe, ink::black, 0.35f), 12, 70), 1.3f);
    strokePair(c, line({{38, 32}, {34, 48}, {36, 68}}), tapered(1.5f, 0.3f, 0.8f).trembling(0.3f), lit(who.robe, 0.4f));
  }
}

void beard(Canvas& c, const Person& who) {
  Tone hair = who.hair;
  auto strokeHairs = [&](float from, float to, float bottom, int count) {
    for (int i = 0; i < count; ++i) {
      float t = float(i) / float(count - 1);
      float x = from + (to - from) * t;
      c.stroke(line({{x, 10},
                     {x * 0.95f, bottom * 0.6f},
                     {x * 0.55f + (chance(i, 5) - 0.5f) * 3, bottom - std::fabs(t - 0.5f) * 8}}),
               tapered(1.2f, 0.6f, 0.2f).trembling(0.2f), mix(hair, kWhite, 0.25f));
    }
  };

  if (who.beard == Beard::None) return;
  if (who.beard == Beard::Long || who.beard == Beard::Full) {
    float bottom = who.beard == Beard::Long ? 48.f : 26.f;
    float w = 16 * who.headWidth;  // half of the beard's width
    c.draw(rounded({{-w - 1, -4},
                    {-w + 3, 5},
                    {-6, 8},
                    {0, 7},
                    {6, 8},
                    {w - 3, 5},
                    {w + 1, -4},
                    {w - 1, 14},
                    {5, bottom - 6},
                    {0, bottom},
                    {-5, bottom - 6},
                    {-w + 1, 14}}),
           gradient(paler(hair, 0.08f), hair, 0, bottom), 1.2f);
    strokeHairs(-11, 11, bottom - 2, 7);
    c.paint(rounded({{-4.5f, 8.6f}, {0, 7.6f}, {4.5f, 8.6f}, {0, 10.8f}}), tone(0xa8503c));  // the mouth in it
  }

  if (who.beard == Beard::Goatee) {
    c.draw(rounded({{-4, 13}, {4, 13}, {3, 22}, {0, 30}, {-3, 22}}), hair, 0.8f);
  }

  // the moustache
  strokePair(c, line({{0.5f, 4.8f}, {6, 4.6f}, {10, 8}, {12, 13}}), tapered(3, 0.8f, 0.15f).trembling(0.2f), hair);
}

void face(Canvas& c, const Person& who) {
  float w = 17.5f * who.headWidth;  // half of the face's width

  drawPair(c, Path::oval({w + 0.5f, -9}, {3.4f, 5.2f}), shaded(who.skin, -14, -2), 1.3f);  // ears

  float jaw = who.isFemale ? 0.62f : 0.78f;
  c.draw(
      rounded({{0, -32},
               {w * 0.8f, -27},
               {w, -12},
               {w * 0.94f, 0},
               {w * jaw, 9},
               {4, 16.5f},
               {-4, 16.5f},
               {-w * jaw, 9},
               {-w * 0.94f, 0},
               {-w, -12},
               {-w * 0.8f, -27}}),
      [&](Vec2 p) {
        Tone skin = mix(paler(who.skin, 0.1f), lit(who.skin, 0.84f), (p.x + 22) / 50 + (p.y - 4) * 0.008f);
        float cheek = std::max(0.f, 1 - length({std::fabs(p.x) - w * 0.62f, (p.y - 1) * 1.2f}) / 7);
        return mix(skin, tone(0xd9694a), cheek * (who.isFemale ? 0.4f : 0.22f));
      },
      1.6f);

  // the eyes
  float eyeX = 7.6f * who.headWidth;  // the middle of an eye
  float eyeY = -8;
  float openness = 2.3f * who.eyeOpening;
  for (float side : {-1.f, 1.f}) {
    auto onEye = [&](float x, float y) { return Vec2{side * (eyeX + x), eyeY + y}; };  // x counts outwards
    float slant = 0.7f + who.fierceness;

    // the white, the pupil with its light, the lashes, the brow
    c.paint(rounded({onEye(-4.4f, 0.7f), onEye(0, -openness), onEye(4.8f, -slant), onEye(0, openness * 0.72f)}),
            tone(0xfffaf0));
    c.paint([=](Vec2 p) { return disc(p, {side * (eyeX - 0.1f), eyeY - 0.2f}, std::min(2.5f, openness)); },
            tone(0x20130e));
    c.paint([=](Vec2 p) { return disc(p, {side * eyeX - 0.8f, eyeY - 1.1f}, 0.75f); }, kWhite);
    c.stroke(line({onEye(-4.8f, 0.9f), onEye(0, -openness - 0.2f), onEye(5.6f, -slant - 0.3f)}),
             tapered(who.isFemale ? 1.9f : 1.7f, 0.6f, 0.5f), ink::black);
    float rise = who.isFemale ? -1.4f : who.fierceness * 2.4f;
    c.stroke(line({onEye(-5, -4.6f + rise * 0.6f), onEye(0.5f, -7 - rise * 0.3f), onEye(7, -6.2f - rise)}),
             tapered(who.isFemale ? 1.4f : 2.6f + who.fierceness, 0.9f, 0.25f).trembling(0.2f), who.hair);
  }

  if (who.isOneEyed) {  // a patch on its string
    c.stroke(Path{{-w, -20}, {w, -1}}, even(2.2f), ink::black);
    c.draw(rounded({{eyeX - 6, -12}, {eyeX + 6, -11}, {eyeX + 5, -3}, {eyeX, 0}, {eyeX - 5, -4}}), tone(0x2c211c), 1);
  }

  // the nose
  c.stroke(line({{0.6f, -7}, {1.6f, -1.5f}, {2.2f, 1.2f}, {-0.8f, 1.9f}}), tapered(1.3f, 0.2f, 0.6f).trembling(0.2f),
           lit(who.skin, 0.5f));

  if (who.isFemale) {  // red lips, and a flower painted between the brows
    c.paint(rounded({{-4, 7.6f}, {-1.4f, 6.3f}, {0, 7}, {1.4f, 6.3f}, {4, 7.6f}, {0, 10.4f}}), tone(0xc4301f));
    c.paint([](Vec2 p) { return std::fabs(p.x) + std::fabs(p.y + 20) * 0.6f - 1.5f; }, tone(0xc4301f));
  } else if (who.beard == Beard::None || who.beard == Beard::Goatee || who.beard == Beard::Moustache) {
    c.stroke(line({{-4.8f, 8.3f}, {0, 8.9f + who.fierceness}, {4.8f, 7.9f}}), tapered(1.7f, 0.4f, 0.4f).trembling(0.1f),
             tone(0x7a3426));
  }

  beard(c, who);
}

// The part of hair and hat that the head covers.
void hatBehind(Canvas& c, const Person& who) {
  float w = 18 * who.headWidth;  // half of the head's width
  auto hair = shaded(who.hair, -44, 0);
  Tone robe = who.robe;

  if (who.isFemale) {
    c.draw(rounded({{-w - 3, -26}, {0, -40}, {w + 3, -26}, {w + 6, 8}, {w + 1, 34}, {-w - 1, 34}, {-w - 6, 8}}), hair,
           1.5f);
    for (float s : {-1.f, 1.f})
      if (who.hat == Hat::Buns) c.draw(Path::oval({s * 14, -38}, {8.5f, 8}), hair, 1.5f);
    if (who.hat == Hat::HairPins) c.draw(Path::oval({0, -42}, {13, 9.5f}), shaded(who.hair, -66, -30), 1.5f);
  }

  if (who.hat == Hat::Bandana)  // its ends fly in the wind
    c.draw(rounded({{15, -24}, {30, -20}, {38, -8}, {29, -10}, {31, 2}, {18, -12}}), shaded(robe, -26, 2), 1.3f);
  if (who.hat == Hat::Scarf)
    drawPair(c, Path{{13, -28}, {23, -20}, {26, 16}, {19, 18}}, shaded(mix(robe, kWhite, 0.3f), -28, 18), 1.3f);

  if (who.hat == Hat::Winged) {  // two long pheasant feathers
    const Path feather = line({{7, -36}, {13, -56}, {30, -63}, {46, -52}, {51, -34}});
    strokePair(c, feather, tapered(6.5f, 0.7f, 0.1f).trembling(0.1f), ink::black);
    strokePair(c, feather, tapered(4, 0.7f, 0.1f).trembling(0.1f), tone(0xc98a3a));
    strokePair(c, feather, tapered(1, 1, 0.3f), tone(0x5a2a12));
  }
}

// Hair and what is worn on it.
void hat(Canvas& c, const Person& who) {
  float w = 18 * who.headWidth;  // half of the head's width
  auto hair = shaded(who.hair, -44, 0);
  Tone robe = who.robe;
  Path cap = rounded({{-w - 1.5f, -8},
                      {-w - 1, -24},
                      {-9, -35},
                      {9, -35},
                      {w + 1, -24},
                      {w + 1.5f, -8},
                      {w - 3, -17},
                      {9, -23},
                      {-9, -23},
                      {-w + 3, -17}});
  auto drawKnot = [&](float y) { c.draw(Path::oval({0, y}, {8, 7}), hair, 1.5f); };

  switch (who.hat) {
    case Hat::Knot:
      drawKnot(-39);
      c.draw(cap, hair, 1.5f);
      c.draw(Path::rectangle({-6, -37, 12, 4}), shaded(robe, -38, -32), 1.1f);
      break;
    case Hat::Crown:
      c.draw(cap, hair, 1.5f);
      c.draw(rounded({{-9, -33}, {-11, -47}, {-4, -43}, {0, -52}, {4, -43}, {11, -47}, {9, -33}}),
             shaded(kBrass, -52, -32), 1.5f);
      c.draw(Path::oval({0, -39}, {2.6f, 3.2f}), tone(0xc4301f), 0.9f);
      c.stroke(Path{{-17, -38}, {17, -38}}, tapered(2, 0.6f, 0.6f), paler(kBrass, 0.3f));
      break;
    case Hat::Scarf:
      c.draw(rounded({{-w - 1, -17}, {-w - 2, -35}, {-12, -49}, {12, -49}, {w + 2, -35}, {w + 1, -17}, {0, -25}}),
             shaded(mix(robe, kWhite, 0.35f), -50, -16), 1.6f);
      strokePair(c, line({{5, -47}, {7, -36}, {6, -25}}), tapered(1.2f, 0.5f, 0.5f).trembling(0.2f), lit(robe, 0.5f));
      c.draw(rounded({{-w - 1, -17}, {0, -25}, {w + 1, -17}, {w + 1, -22}, {0, -30}, {-w - 1, -22}}),
             shaded(lit(robe, 0.6f), -30, -16), 1.2f);
      break;
    case Hat::Official:
      c.draw(
          rounded({{-w, -18}, {-w, -30}, {-13, -35}, {-10, -48}, {10, -48}, {13, -35}, {w, -30}, {w, -18}, {0, -24}}),
          shaded(tone(0x2a2426), -48, -16), 1.6f);
      drawPair(c, rounded({{w, -25}, {w + 9, -28}, {w + 21, -25}, {w + 9, -21}}), shaded(tone(0x2a2426), -30, -20),
               1.3f);
      c.draw(Path::oval({0, -28}, {3.4f, 3.4f}), shaded(tone(0x63b08c), -32, -24), 1.1f);
      break;
    case Hat::Helmet:  // with a plume, cheek guards and a golden brow
    case Hat::Winged:
      c.draw(rounded({{-2, -42}, {-4, -54}, {6, -61}, {19, -55}, {25, -41}, {15, -48}, {6, -46}, {2, -41}}),
             shaded(robe, -61, -40), 1.4f);
      drawPair(c, rounded({{w - 3, -15}, {w + 3, -18}, {w + 5, 2}, {w + 1, 11}, {w - 3, 3}}), shaded(kMetal, -18, 12),
               1.4f);
      c.draw(rounded({{-w - 2, -15}, {-w - 1, -30}, {-9, -42}, {9, -42}, {w + 1, -30}, {w + 2, -15}, {0, -21}}),
             shaded(kMetal, -42, -12), 1.7f);
      c.stroke(line({{-13, -26}, {-10, -34}, {-4, -38}}), tapered(3, 0.3f, 0.3f).trembling(0.1f), tone(0xffffff, 0.7f));
      c.draw(rounded({{-w - 2, -14}, {0, -20}, {w + 2, -14}, {w + 2, -19}, {0, -26}, {-w - 2, -19}}),
             shaded(kBrass, -26, -14), 1.3f);
      c.draw(rounded({{-4.5f, -25}, {0, -36}, {4.5f, -25}, {0, -19}}), shaded(kBrass, -36, -18), 1.2f);
      c.draw(Path::oval({0, -26}, {2, 2.4f}), tone(0xc4301f), 0.8f);
      break;
    case Hat::Bandana:
      drawKnot(-38);
      c.draw(cap, hair, 1.5f);
      c.draw(rounded({{-w - 1, -14}, {0, -24}, {w + 1, -14}, {w + 1, -21}, {0, -31}, {-w - 1, -21}}),
             shaded(robe, -31, -14), 1.4f);
      break;
    case Hat::Buns:
    case Hat::HairPins:
      c.draw(rounded({{-w - 3, 6},
                      {-w - 3, -22},
                      {-10, -36},
                      {10, -36},
                      {w + 3, -22},
                      {w + 3, 6},
                      {w - 1, -8},
                      {w * 0.5f, -19},
                      {0, -25},
                      {-w * 0.5f, -19},
                      {-w + 1, -8}}),
             hair, 1.5f);
      c.stroke(line({{0, -25}, {1, -31}, {0, -36}}), tapered(1.2f, 1, 0.5f).trembling(0.2f), paler(who.hair, 0.3f));
      if (who.hat == Hat::HairPins) {
        c.stroke(Path{{-20, -43}, {20, -39}}, tapered(2.4f, 0.8f, 0.8f), kBrass);
        c.draw(Path::oval({20, -39}, {3, 3}), tone(0xc4301f), 1);
        c.stroke(Path{{-19, -42}, {-20, -30}}, even(1.2f), kBrass);
        c.draw(Path::oval({-20, -29}, {2.2f, 2.8f}), tone(0x63b08c), 0.9f);
      } else {
        drawPair(c, Path::rectangle({9, -34, 10, 3.5f}), shaded(robe, -35, -30), 1);
      }
      strokePair(c, line({{w + 1, -6}, {w + 3, 8}, {w, 22}}), tapered(3.4f, 0.8f, 0.2f).trembling(0.2f), who.hair);
      break;
  }
}

// The skirt, from the belt to the knees.
void skirt(Canvas& c, const Person& who) {
  Tone robe = who.robe;
  Path cut = rounded({{-41, 104}, {41, 104}, {53, 128}, {59, 160}, {62, 212}, {-62, 212}, {-59, 160}, {-53, 128}});
  c.draw(cut, brocade(robe, 96, 240), 1.7f);

  if (who.isArmoured) {
    drawPair(c, Path{{5, 118}, {43, 116}, {53, 174}, {9, 181}}, shaded(mix(robe, kMetal, 0.45f), 112, 200), 1.6f);
    for (float y : {131.f, 145.f, 159.f})
      strokePair(c, line({{7, y}, {27, y + 2}, {48, y - 1}}), tapered(1.6f, 0.8f, 0.8f).trembling(0.1f),
                 tone(0x2c343a));
    strokePair(c, Path{{9, 178}, {52.5f, 171}}, even(3), kBrass);
  } else {
    for (float x : {-26.f, 28.f}) {
      c.stroke(line({{x * 0.8f, 122}, {x, 160}, {x * 1.25f, 208}}), tapered(2, 0.3f, 0.9f).trembling(0.3f),
               lit(robe, 0.4f));
    }
    c.draw(Path{{-9, 118}, {9, 118}, {12, 212}, {-12, 212}}, shaded(mix(robe, ink::black, 0.4f), 116, 230), 1.4f);
    for (float x : {-1.f, 1.f}) c.stroke(Path{{x * 7, 120}, {x * 9.6f, 212}}, even(1.1f), kBrass);
  }
}

// Belt, sleeves, and what the hands hold.
void arms(Canvas& c, const Person& who) {
  Tone robe = who.robe;
  c.draw(Path{{-41, 106}, {41, 106}, {42, 119}, {-42, 119}},
         shaded(who.isArmoured ? kBrass : lit(robe, 0.5f), 104, 122), 1.5f);
  c.draw(Path::oval({0, 112.5f}, {8, 8}), shaded(tone(0x63b08c), 104, 121), 1.4f);

  bool isFighter = who.isArmoured && !who.isFemale;
  if (isFighter && who.weapon.empty()) {  // a sword that stands on the ground: blade, guard, grip
    c.draw(Path{{-4.5f, 104}, {4.5f, 104}, {3.4f, 214}, {-3.4f, 214}},
           gradient(paler(kMetal, 0.5f), lit(kMetal, 0.75f), 104, 214), 1.5f);
    c.stroke(Path{{0, 108}, {0, 212}}, even(1), lit(kMetal, 0.6f));
    c.draw(Path{{-15, 98}, {15, 98}, {13, 105}, {-13, 105}}, shaded(kBrass, 96, 106), 1.4f);
    c.draw(Path::rectangle({-3.4f, 72, 6.8f, 27}), shaded(tone(0x7a2a1c), 70, 100), 1.4f);
    c.draw(Path::oval({0, 70}, {5, 5}), shaded(kBrass, 64, 76), 1.3f);
  } else if (!isFighter) {
    drawThing(c, who.isFemale ? "blossom" : "fan", {4, 64}, who.isFemale ? 30 : 66);
  }

  // the sleeves and their cuffs
  drawPair(c, rounded({{37, 30}, {52, 44}, {62, 82}, {50, 112}, {22, 104}, {8, 94}, {10, 82}, {30, 84}, {34, 62}}),
           brocade(robe, 26, 122), 1.8f);
  strokePair(c, line({{50, 58}, {48, 78}, {36, 92}}), tapered(2, 0.3f, 0.9f).trembling(0.3f), lit(robe, 0.42f));
  strokePair(c, line({{14, 81}, {20, 88}, {18, 100}}), tapered(3.4f, 0.9f, 0.9f), kBrass);
  drawPair(c, rounded({{7, 80}, {14, 79}, {18, 87}, {14, 95}, {5, 94}}), shaded(kWhite, 76, 100), 1.2f);

  // the hands, one over the other
  c.draw(rounded({{-9, 81}, {0, 79}, {9, 81}, {10, 91}, {0, 94}, {-10, 91}}), shaded(who.skin, 76, 100), 1.4f);
  for (float x : {-4.f, 0.5f, 5.f})
    c.stroke(Path{{x, 83}, {x - 0.5f, 91}}, tapered(1, 0.8f, 0.3f), lit(who.skin, 0.5f));

  if (isFighter) {  // the shoulder plates lie over the sleeves
    drawPair(c, rounded({{22, 20}, {38, 20}, {55, 31}, {60, 52}, {44, 47}, {27, 35}}),
             shaded(mix(robe, kMetal, 0.35f), 18, 54), 1.7f);
    strokePair(c, line({{28, 35}, {43, 44}, {58, 49}}), tapered(2.8f, 0.8f, 0.8f), kBrass);
    strokePair(c, line({{31, 26}, {45, 32}, {53, 41}}), tapered(1.3f, 0.5f, 0.5f).trembling(0.2f), paler(kBrass, 0.3f));
  }
}

// Head and shoulders; the chin lies at 16, the shoulders end at 70.
void bust(Canvas& c, const Person& who) {
  hatBehind(c, who);
  shoulders(c, who, 70);
  face(c, who);
  hat(c, who);
}

// Down to the knees, with arms.
void figure(Canvas& c, const Person& who) {
  if (who.isArmoured && !who.weapon.empty()) drawThing(c, who.weapon, {19, 4}, 124);
  hatBehind(c, who);
  skirt(c, who);
  shoulders(c, who, 110);
  arms(c, who);
  face(c, who);
  hat(c, who);
}

// A head in a painted ground, for icons.
void head(Canvas& c, const Options& o) {
  int id = o.number();
  Person who(id, o);
  Vec2 m = o.centre();

  bool hasGround = !o.has("open");
  Tone back = mix(lit(who.robe, 0.75f), tone(0x4a3a30), 0.45f);
  auto area = [=](Vec2 p) { return box(p, m, m, 5); };

  if (hasGround) {
    c.paint(area, [=](Vec2 p) {
      float distance = length({p.x - m.x, p.y - m.y * 0.7f}) / o.w() * 1.5f;
      return lit(mix(paler(back, 0.42f), lit(back, 0.5f), distance), 0.9f + 0.2f * clouds(p.x * 0.08f, p.y * 0.08f, 3));
    });
  }

  bool hasPlume = who.hat == Hat::Helmet || who.hat == Hat::Winged;
  float k = std::min(o.w(), o.h()) / (hasPlume ? 92 : 84);  // with room for the hat
  Canvas in = c.placed({m.x, o.h() * (hasPlume ? 0.69f : 0.64f)}, k);
  bust(in, who);
  if (hasGround) c.paint(rim(area, 2.4f), faded(lit(back, 0.25f), 0.9f));
}

// A person alone, down to the hips.
void portrait(Canvas& c, const Options& o) {
  Person who(o.number(), o);
  float k = std::min(o.w() / 132, o.h() / 212);
  Canvas in = c.placed({o.w() / 2, o.h() - 148 * k}, k);
  figure(in, who);
}

// Somebody who isn't known yet.
void silhouette(Canvas& c, const Options& o) {
  float k = std::min(o.w() / 120, o.h() / 150);
  Canvas in = c.placed({o.w() / 2, o.h() - 80 * k}, k);
  bool isPale = o.has("pale");
  auto shade = gradient(tone(isPale ? 0xb09a78 : 0x57483c), tone(isPale ? 0x5e4c3a : 0x231914), -50, 80);

  in.draw(
      rounded(
          {{-12, 10}, {-22, 20}, {-44, 27}, {-54, 50}, {-56, 82}, {56, 82}, {54, 50}, {44, 27}, {22, 20}, {12, 10}}),
      shade, 2, tone(0x120a07));
  in.draw(rounded({{0, -44}, {16, -36}, {20, -14}, {12, 10}, {0, 18}, {-12, 10}, {-20, -14}, {-16, -36}}), shade, 2,
          tone(0x120a07));
  in.draw(Path::oval({0, -46}, {9, 8}), shade, 2, tone(0x120a07));

  if (o.has("lock")) {
    drawThing(in, "key", {0, 34}, 44);
  } else {
    in.write("?", {0, -14},
             {34, tone(isPale ? 0xfff6dc : 0xb9a07a), tone(isPale ? 0xffe6a6 : 0x8a7454), tone(0x1c120c),
              isPale ? 3.5f : 1.5f});
  }
}

constexpr Look kLooks[] = {{"head", head, "adviser male female hero open COLOUR"},
                           {"portrait", portrait, "adviser male female hero COLOUR"},
                           {"silhouette", silhouette, "pale lock"}};

}  // namespace

std::span<const Look> peopleLooks() { return kLooks; }

}  // namespace paint
