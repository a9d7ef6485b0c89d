// Soldiers of the four kinds and nine tiers, facing left. Each part is drawn about the joint it turns on, so that a
// skeleton can move it: leg and body about the hip, arm about the shoulder, horse about the saddle.
#include "platform/scene/paint/look.h"
#include "platform/scene/paint/scenery.h"

namespace paint {

namespace {

constexpr Tone kSteel = tone(0xc6d0d5);
constexpr Tone kSkin = tone(0xeabf95);
constexpr Tone kLeather = tone(0x5a3a26);
constexpr Tone kBrass = tone(0xdca544);
constexpr Tone kTimber = tone(0x8a5a34);

struct Soldier {
  enum { SABRE = 1, RIDER, SPEAR, BOW };  // the kinds, a model's hundreds. 501 and 502 are bulls: beasts.cpp
  int kind, tier;
  Tone coat, crest;

  // The second tier brings a plume, the third one a cape, the fourth one brass, the fifth one a higher plume.
  // The coat has the colour in which screens write the soldier's name. From the fifth tier on all names are red, so
  // the higher tiers differ in cape and plume.
  Soldier(int model, const Options& o) : kind(model / 100), tier(std::clamp(model % 100, 1, 9)) {
    constexpr Tone coats[] = {tone(0x4f7a4a), tone(0x35698c), tone(0x76508f), tone(0xb8862c), ink::red};
    constexpr Tone crests[] = {tone(0x3a3c4a), tone(0xe2dac6), tone(0x1f8a8c), kBrass};
    constexpr int plainTiers = 5;
    coat = o.tone(coats[std::min(tier, plainTiers) - 1]);
    crest = tier > plainTiers ? crests[tier - plainTiers - 1] : coat;
  }
  Tone trim() const {  // of belt, cap and armour
    if (tier > 3) return kBrass;
    return tier > 1 ? kSteel : kLeather;
  }
};

void rod(Canvas& c, Vec2 a, Vec2 b, float width, Tone colour) {
  c.stroke(Path{a, b}, even(width + 2.2f), ink::black);
  c.stroke(Path{a, b}, even(width), colour);
}

void leg(Canvas& c, const Soldier& s) {
  c.draw(rounded({{-5, -3}, {6, -3}, {6, 8}, {4, 17}, {-4, 17}, {-5, 8}}), shaded(lit(s.coat, 0.7f), -4, 18), 1.3f);
  c.draw(rounded({{-4.5f, 12}, {4.5f, 12}, {4.5f, 24}, {-3, 25}, {-11, 25}, {-10, 20}, {-4, 18}}),
         shaded(kLeather, 10, 26), 1.3f);
  if (s.tier > 2) c.stroke(Path{{-4, 13.5f}, {4, 13.5f}}, even(1.8f), s.trim());
}

void body(Canvas& c, const Soldier& s) {
  if (s.tier > 2) {
    // cape
    c.draw(rounded({{3, -27}, {11, -24}, {20, -8}, {24, 12}, {15, 9}, {10, 14}, {5, 2}}),
           shaded(lit(s.crest, 0.85f), -26, 12), 1.4f);
  }

  c.draw(rounded({{-9, -26}, {7, -27}, {11, -12}, {9, 0}, {13, 13}, {1, 15}, {-12, 13}, {-9, 0}, {-11, -13}}),
         shaded(s.coat, -28, 16), 1.5f);
  for (int row : {0, 1, 2, 4}) {  // plates of the armour, above and below the belt
    float y = -20 + float(row) * 6.5f;
    c.stroke(line({{-9.5f, y}, {-5, y + 2}, {0, y}, {5, y + 2}, {9.5f, y}}), tapered(1, 0.8f, 0.8f).trembling(0.1f),
             lit(s.coat, 0.33f));
  }
  c.draw(Path{{-10, -2}, {10, -2}, {10, 2}, {-10, 2}}, shaded(s.trim(), -3, 3), 1);

  // head
  c.draw(Path::oval({-1, -39}, {11.5f, 11.5f}), shaded(kSkin, -50, -20), 1.4f);
  c.paint([](Vec2 p) { return oval(p, {-7.5f, -38}, {1.4f, 2}); }, ink::black);  // eye, brow, mouth
  c.stroke(Path{{-10.5f, -42}, {-5.5f, -42.5f}}, tapered(1.6f, 0.6f, 1), ink::black);
  c.stroke(line({{-9, -32.5f}, {-6, -32}, {-4.5f, -33}}), tapered(1, 0.6f, 0.4f), tone(0x8a4a34));

  Tone cap = s.tier > 4 ? kBrass : kSteel;
  if (s.tier == 1) cap = mix(s.coat, kLeather, 0.4f);
  c.draw(rounded({{-12, -42}, {-10, -51}, {-1, -56}, {9, -52}, {13, -42}, {12, -29}, {5, -26}, {3, -38}, {-4, -44}}),
         shaded(cap, -56, -26), 1.5f);
  c.draw(rounded({{-13, -42}, {-3, -46}, {5, -40}, {4, -37}, {-4, -42}, {-13, -39}}), shaded(s.trim(), -46, -37), 1);

  if (s.tier > 1) {  // the plume
    float plumeHeight = s.tier > 2 ? 11.f : 7.f;
    if (s.tier > 4) plumeHeight = 15;
    c.draw(rounded({{-3, -54},
                    {-2, -54 - plumeHeight},
                    {7, -57 - plumeHeight},
                    {17, -52 - plumeHeight * 0.4f},
                    {19, -44},
                    {10, -52},
                    {3, -53}}),
           shaded(paler(s.crest, 0.1f), -70, -44), 1.2f);
  }
}

// The arm without a weapon, from the shoulder at (0, 0) to the hand.
void armTo(Canvas& c, const Soldier& s, Vec2 hand) {
  c.draw(rounded({{-4, -4},
                  {5, -4},
                  {hand.x * 0.5f + 4, hand.y * 0.5f + 5},
                  {hand.x + 2, hand.y + 3},
                  {hand.x - 1, hand.y - 3},
                  {hand.x * 0.5f - 2, hand.y * 0.5f - 4}}),
         shaded(lit(s.coat, 0.95f), -6, hand.y + 6), 1.3f);
  c.draw(Path::oval(hand, {3.8f, 3.8f}), kSkin, 1.2f);
  if (s.tier > 1) c.draw(rounded({{-6, -6}, {4, -8}, {8, -1}, {3, 4}, {-5, 3}}), shaded(s.trim(), -8, 4), 1.2f);
}

// The arm with its weapon.
void arm(Canvas& c, const Soldier& s) {
  switch (s.kind) {
    case Soldier::SABRE: {
      c.draw(rounded({{-14, 4}, {-19, -12}, {-30, -26}, {-34, -34}, {-24, -30}, {-14, -14}, {-10, 3}}),
             shaded(kSteel, -34, 4), 1.4f);
      rod(c, {-17, 5}, {-8, 2}, 2.4f, s.trim());
      armTo(c, s, {-12, 6});
      Vec2 m{-16, 15};  // the shield
      c.draw(Path::oval(m, {11, 12.5f}), shaded(s.trim(), 2, 28), 1.6f);
      c.draw(Path::oval(m, {8, 9.5f}), shaded(s.coat, 5, 26), 1);
      c.draw(Path::oval(m, {2.8f, 3.2f}), kBrass, 1);
      break;
    }
    case Soldier::BOW: {
      Path bow = line({{-14, -27}, {-25, -17}, {-28, 0}, {-25, 17}, {-14, 27}});
      c.stroke(bow, tapered(4.8f, 0.5f, 0.5f), ink::black);
      c.stroke(bow, tapered(2.8f, 0.5f, 0.5f), s.tier > 3 ? kBrass : kTimber);
      c.stroke(Path{{-14, -27}, {-4, 0}, {-14, 27}}, even(0.9f), tone(0xf6ead2));
      rod(c, {-5, 0}, {-36, 0}, 1, tone(0xe0c89a));
      c.draw(Path{{-44, 0}, {-36, -3.4f}, {-36, 3.4f}}, kSteel, 1);
      armTo(c, s, {-26, 1});
      break;
    }
    default: {  // a spear
      bool isHalberd = s.tier > 3;
      rod(c, {34, 2}, {-48, -3}, 2.2f, kTimber);
      c.draw(Path{{-64, -4}, {-54, -8.5f}, {-46, -3}, {-54, 1.5f}}, shaded(kSteel, -9, 2), 1.2f);
      c.draw(rounded({{-47, -4}, {-40, -3}, {-41, 8}, {-46, 5}}), shaded(tone(0xc23a24), -4, 8), 1);
      if (isHalberd)
        c.draw(rounded({{-42, -4}, {-48, -13}, {-40, -18}, {-34, -12}, {-36, -4}}), shaded(kSteel, -18, -3), 1.2f);
      armTo(c, s, {-13, 0});
    }
  }
}

Tone hideOf(const Soldier& s) {
  constexpr Tone hides[] = {tone(0x7a5238), tone(0x5c3d2c), tone(0x8c6a4c), tone(0x3c3432), tone(0xd8cfc0)};
  return hides[size_t(s.tier - 1) % 5];
}

// Drawn about the joint on which it swings.
void horseLeg(Canvas& c, Tone hide) {
  c.draw(rounded({{-4, 0}, {5, 0}, {4, 10}, {2.5f, 18}, {3, 24}, {-5, 24}, {-3, 16}, {-4.5f, 8}}), shaded(hide, -2, 30),
         1.3f);
  c.draw(Path{{-5, 21}, {3, 21}, {3.5f, 25}, {-6, 25}}, lit(hide, 0.45f), 0.9f);
}

void horseBody(Canvas& c, const Soldier& s) {
  Tone hide = hideOf(s);
  Tone dark = lit(hide, 0.45f);
  // tail
  c.draw(rounded({{26, -2}, {35, 1}, {39, 14}, {34, 31}, {30, 20}, {24, 8}}), shaded(dark, -2, 30), 1.2f);

  c.draw(rounded({{-32, -26},
                  {-26, -15},
                  {-18, -4},
                  {-2, 1},
                  {16, -2},
                  {28, 1},
                  {30, 12},
                  {24, 21},
                  {4, 21},
                  {-14, 22},
                  {-25, 15},
                  {-32, 1},
                  {-37, -8},
                  {-46, -5},
                  {-52, -10},
                  {-44, -21},
                  {-37, -28}}),
         shaded(hide, -28, 26), 1.7f);
  // mane
  c.draw(rounded({{-34, -30}, {-28, -31}, {-20, -20}, {-13, -4}, {-20, -3}, {-27, -14}, {-34, -24}}),
         shaded(dark, -30, -2), 1.2f);
  c.draw(Path{{-36, -27}, {-35, -34}, {-31, -28}}, hide, 1.1f);
  c.paint([](Vec2 p) { return oval(p, {-41.5f, -17}, {1.6f, 1.6f}); }, ink::black);

  // bridle and reins, then the cloth under the rider
  c.stroke(line({{-48, -13}, {-42, -9}, {-37, -14}, {-36, -24}}), even(1.6f), ink::red);
  c.stroke(line({{-43, -9}, {-28, -6}, {-10, -4}}), even(1.2f), kLeather);
  c.draw(rounded({{-10, -2}, {12, -3}, {15, 12}, {-11, 13}}), shaded(s.coat, -4, 15), 1.4f);
  c.stroke(line({{-10, 10.5f}, {2, 12}, {14, 9.5f}}), even(2), s.trim());

  if (s.tier > 3) {
    // chest armour
    c.draw(rounded({{-27, 0}, {-14, 0}, {-13, 15}, {-24, 14}, {-31, 4}}), shaded(s.trim(), 0, 16), 1.3f);
  }
}

void horse(Canvas& c, const Soldier& s) {
  const Tone hide = hideOf(s);
  const Tone dark = lit(hide, 0.72f);  // for the legs on the other side
  for (auto [x, tint] : {std::pair{-9.f, dark}, {23.f, dark}, {-19.f, hide}, {14.f, hide}}) {
    Canvas joint = c.placed({x, 14});
    horseLeg(joint, tint);
  }
  horseBody(c, s);
}

// An adviser: long robe, high cap, a fan of feathers. His parts lie about the hip and the shoulder, as the others'.
void adviserBody(Canvas& c, Tone robe) {
  c.draw(rounded({{-8, -27}, {7, -27}, {11, -8}, {14, 14}, {15, 23}, {0, 25}, {-14, 23}, {-12, 10}, {-10, -10}}),
         shaded(paler(robe, 0.55f), -28, 26), 1.5f);
  c.draw(rounded({{-4, -26}, {2, -27}, {-1, 24}, {-6, 24}}), shaded(robe, -28, 26), 1);
  c.draw(Path{{-10, -5}, {10, -5}, {10, -1}, {-10, -1}}, robe, 1);
  c.draw(Path::oval({-1, -39}, {11, 11.5f}), shaded(kSkin, -50, -20), 1.4f);
  c.paint([](Vec2 p) { return oval(p, {-7.5f, -38}, {1.3f, 1.9f}); }, ink::black);
  c.stroke(Path{{-10.5f, -42}, {-5.5f, -42.5f}}, tapered(1.5f, 0.6f, 1), ink::black);
  c.draw(rounded({{-10, -34}, {-4, -33}, {-4, -27}, {-8, -19}, {-11, -26}}), ink::black, 0.8f);  // beard
  c.draw(rounded({{4, -46}, {11, -44}, {12, -32}, {6, -27}, {5, -36}}), ink::black, 0.8f);       // hair
  c.draw(Path{{-12, -45}, {-9, -60}, {9, -62}, {12, -44}}, shaded(lit(robe, 0.6f), -62, -44), 1.5f);
  c.draw(Path{{-13, -48}, {13, -47}, {12, -43}, {-13, -44}}, shaded(kBrass, -48, -43), 1);
}

void adviserArm(Canvas& c, Tone robe) {
  for (int i = 0; i < 7; ++i) {  // the feathers of the fan
    constexpr Vec2 foot{-20, -2};
    float angle = 2.0f + float(i) * 0.38f;
    Vec2 tip{-20 + 20 * std::cos(angle), -4 - 22 * std::sin(angle)};
    Vec2 middle = (tip + foot) * 0.5f;
    Vec2 side{3.4f * std::sin(angle), 3.4f * std::cos(angle)};
    c.draw(rounded({foot, middle + side, tip, middle - side}), shaded(tone(0xfffaf0), -30, 20), 0.9f, tone(0x6a6a70));
  }
  c.stroke(Path{{-20, -2}, {-13, 6}}, even(2.4f), kTimber);
  c.draw(rounded({{-5, -5}, {6, -4}, {4, 10}, {-6, 18}, {-14, 14}, {-13, 4}}), shaded(paler(robe, 0.5f), -6, 18), 1.3f);
  c.draw(Path::oval({-13, 6}, {3.6f, 3.6f}), kSkin, 1.1f);
}

// The whole soldier; his feet stand on (0, 0).
void soldier(Canvas& c, const Soldier& s) {
  bool isRider = s.kind == Soldier::RIDER;
  c.shadow({0, 0}, isRider ? Vec2{40, 7} : Vec2{17, 5}, 0.45f);
  float hip = isRider ? -42.f : -25.f;

  if (isRider) {
    Canvas below = c.placed({0, -38});
    horse(below, s);
  } else {
    Canvas far = c.placed({5, hip});
    leg(far, s);
  }

  Canvas near = c.placed({-4, isRider ? hip + 2 : hip}, isRider ? 0.85f : 1);
  leg(near, s);
  Canvas trunk = c.placed({0, hip});
  body(trunk, s);
  Canvas shoulder = c.placed({1, hip - 18});
  arm(shoulder, s);
}

// "soldier 203 red": fitted into the picture; "group" draws three.
void figure(Canvas& c, const Options& o) {
  Soldier s(o.number(101), o);
  bool isRider = s.kind == Soldier::RIDER;
  // the units that he needs: a rider is taller, a spear longer
  float plumeHeight = s.tier > 4 ? 8.f : 0;
  float foot = isRider ? 9.f : 6.f;
  float height = (isRider ? 111.f : 95.f) + foot + plumeHeight;
  float width = s.kind == Soldier::BOW ? 76.f : 104.f;
  if (s.kind == Soldier::SABRE) width = 62;
  float k = std::min(o.h() / height, o.w() / width);
  float shift = s.kind == Soldier::SABRE ? 5.f : 13.f;  // right of the middle, as his weapon is on the left

  if (!o.has("group")) {
    Canvas in = c.placed({o.w() / 2 + shift * k, o.h() - foot * k}, k);
    soldier(in, s);
    return;
  }

  k *= 0.74f;
  for (Vec2 at : {Vec2{0.64f, 0.72f}, Vec2{0.36f, 0.84f}, Vec2{0.62f, 0.97f}}) {
    Canvas in = c.placed({o.w() * at.x + shift * k * 0.5f, o.h() * at.y}, k);
    soldier(in, s);
  }
}

// A patrol on its way, one of 20 pictures: "march 102 right 7".
void march(Canvas& c, const Options& o) {
  constexpr int pictures = 20;
  Soldier s(o.number(102), o);
  const int picture = std::atoi(o.words.back().c_str()) % pictures;
  const float turn = float(picture) / pictures * 6.2831853f;  // all pictures are one turn of the legs
  float k = o.h() / 104;

  for (int i = 0; i < 3; ++i) {
    float x = o.w() * (0.2f + 0.3f * float(i));
    float step = std::sin(turn + float(i));
    float lift = 3 * std::cos(turn + float(i));
    float scaleX = o.has("right") ? -k : k;  // mirrored, since soldiers face left
    Canvas in = c.placed({x, o.h() - 6 * k}, scaleX, k);
    in.shadow({0, 0}, {17, 5}, 0.4f);

    // The foot that goes forward is lifted.
    Canvas far = in.placed({5 - 6 * step, -25 - std::max(0.f, lift)});
    Canvas near = in.placed({-4 + 6 * step, -25 + std::min(0.f, lift)});
    leg(far, s);
    leg(near, s);

    Canvas trunk = in.placed({0, -25 - 1.5f * std::fabs(step)});
    body(trunk, s);
    Canvas shoulder = in.placed({1, -43 - 1.5f * std::fabs(step)});
    arm(shoulder, s);
  }
}

// The soldier in a painted ground, as an icon. Cape and plume are small there, so the ground has their colour.
void soldierIcon(Canvas& c, const Options& o) {
  Soldier s(o.number(101), o);
  Vec2 m = o.centre();
  Tone back = mix(s.crest, tone(0x5a4a3a), 0.4f);

  c.paint([=](Vec2 p) { return box(p, m, m, 5); },
          [=](Vec2 p) {
            return lit(mix(paler(back, 0.45f), lit(back, 0.5f), length({p.x - m.x, p.y - m.y * 0.7f}) / o.w() * 1.5f),
                       0.9f + 0.2f * clouds(p.x * 0.08f, p.y * 0.08f, 3));
          });

  float k = o.h() / (s.kind == Soldier::RIDER ? 112.f : 92.f);
  Canvas in = c.placed({m.x + (s.kind == Soldier::SABRE ? 4.f : 9.f) * k, o.h() * 0.96f}, k);
  soldier(in, s);
}

// What a rider casts.
void shadow(Canvas& c, const Options& o) { c.shadow(o.centre(), {40, 7}, 0.45f); }

// All parts on one sheet, for a figure that moves. model/foot/skeleton.atlas says where each lies.
void sheet(Canvas& c, const Options& o) {
  Soldier s(o.number(101), o);
  bool isAdviser = o.has("adviser");
  bool isRider = s.kind == Soldier::RIDER && !isAdviser;

  Canvas horsePart = c.placed({56, 38});
  Canvas armPart = c.placed({172, 38});
  Canvas bodyPart = c.placed({16, 160});
  Canvas legPart = c.placed({62, 91});
  Canvas horseLegPart = c.placed({60, 130});

  if (isRider) {
    horseBody(horsePart, s);
    horseLeg(horseLegPart, hideOf(s));
  }
  if (isAdviser) {
    adviserArm(armPart, s.coat);
    adviserBody(bodyPart, s.coat);
  } else {
    arm(armPart, s);
    body(bodyPart, s);
  }

  leg(legPart, s);
  c.shadow({134, 100}, isRider ? Vec2{40, 7} : Vec2{18, 5}, 0.45f);
}

// A camp of rebels: a tent, a fire, two of them on watch.
void camp(Canvas& c, const Options& o) {
  float k = std::min(o.w() / 170, o.h() / 120);
  Canvas in = c.placed({o.w() / 2, o.h() - 12 * k}, k);
  palisade(in, {-74, -34}, {74, -34}, 20);
  in.shadow({0, -8}, {46, 9}, 0.4f);
  in.draw(Path{{0, -84}, {44, -8}, {-44, -8}}, shaded(tone(0xd9c294), -84, 10), 1.8f);
  in.draw(Path{{0, -84}, {12, -63}, {-12, -63}}, shaded(ink::red, -86, -60), 1.3f);
  in.draw(Path{{0, -48}, {13, -8}, {-13, -8}}, tone(0x2c1810), 1.4f);
  flag(in, {34, -26}, 62, ink::red);

  Soldier s(o.number(101), o);
  Canvas left = in.placed({-46, 2}, 0.62f);
  Canvas right = in.placed({48, 2}, -0.62f, 0.62f);
  soldier(left, s);
  soldier(right, s);
  drawThing(in, "fire", {0, 0}, 24);
}

// Troops drawn up in a camp, rank behind rank.
void parade(Canvas& c, const Options& o) {
  constexpr int models[] = {104, 304, 102, 302, 103, 303};  // from the back to the front: sabres and spears by turns
  constexpr int files = 7;
  constexpr float frontRank = 0.94f, backRank = 0.36f, fileGap = 84;
  lookNamed("campGround")->paint(c, o);

  for (size_t rank = 0; rank < std::size(models); ++rank) {
    float near = float(rank) / float(std::size(models) - 1);
    float size = 0.55f + 0.4f * near;
    Soldier s(models[rank], o);
    for (int file = 0; file < files; ++file) {
      float x = o.w() / 2 + (float(file) - float(files - 1) / 2) * fileGap * size;
      Canvas in = c.placed({x, o.h() * (backRank + (frontRank - backRank) * near)}, size);
      soldier(in, s);
    }
  }
}

// One of nine pieces that make up a soldier on parchment, counted from the top left: "piece 203 4".
void piece(Canvas& c, const Options& o) {
  int place = std::clamp(std::atoi(std::string(o.word(1)).c_str()), 1, 9) - 1;  // counted from 0
  Options whole{{o.w() * 3, o.h() * 3}, {std::string(o.word(0))}};
  Canvas in = c.placed({-o.w() * float(place % 3), -o.h() * float(place / 3)});
  Vec2 middle{whole.w() / 2, whole.h() / 2};
  in.wash([&](Vec2 p) {
    return mix(tone(0xf0dfb4), tone(0xb98f52), smoothstep(0.2f, 1.1f, length(p - middle) / whole.w()));
  });
  Vec2 end{whole.w() - 8, whole.h() - 8};
  in.outline(Path{{8, 8}, {end.x, 8}, end, {8, end.y}}, even(4), tone(0x8a5a2a));
  figure(in, whole);
}

constexpr Look kLooks[] = {{"camp", camp, "COLOUR"},
                           {"soldier", figure, "COLOUR group"},
                           {"soldierIcon", soldierIcon, "COLOUR"},
                           {"shadow", shadow},
                           {"soldierSheet", sheet, "COLOUR adviser"},
                           {"march", march, "COLOUR left right"},
                           {"parade", parade, "MOOD COLOUR"},
                           {"piece", piece}};

}  // namespace

std::span<const Look> soldierLooks() { return kLooks; }

}  // namespace paint
