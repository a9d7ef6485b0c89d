// Small signs: stars, locks, arrows, medals, faces.
#include "platform/scene/paint/look.h"

namespace paint {

namespace {

// A round red mark: something waits here.
void dot(Canvas& c, const Options& o) {
  Vec2 m = o.centre();
  Tone base = o.tone(tone(0xd2301c));
  c.paint([=](Vec2 p) { return disc(p, {m.x, m.y + 0.8f}, m.x - 1); }, tone(0x200804, 0.6f), 2);
  c.paint([=](Vec2 p) { return disc(p, m, m.x - 1); }, tone(0xfff0d0));
  c.paint([=](Vec2 p) { return disc(p, m, m.x - 2.6f); },
          [=](Vec2 p) {
            return mix(paler(base, 0.3f), lit(base, 0.75f), length({p.x - m.x * 0.8f, p.y - m.y * 0.6f}) / m.x);
          });
  if (!o.text().empty()) c.write(o.text(), m, {.size = o.h() * 0.6f, .brushed = false});
}

Path starPath(Vec2 m, float radius) {
  Path path;
  for (int i = 0; i < 10; ++i) {
    float angle = float(i) * float(M_PI) / 5 - float(M_PI) / 2;
    float reach = i % 2 ? radius * 0.46f : radius;
    path.add({m.x + std::cos(angle) * reach, m.y + std::sin(angle) * reach});
  }
  return path;
}

void star(Canvas& c, const Options& o) {
  Vec2 m{o.w() / 2, o.h() * 0.53f};
  float r = o.w() * 0.5f;
  if (o.has("empty")) {  // hollow: on paper a dark star would look like a full one
    Path hollow = starPath(m, r * 0.84f);
    c.paint(hollow, tone(0x8a7458, 0.2f));
    c.outline(hollow, even(std::max(1.4f, r * 0.13f)), tone(0x8a7458, 0.9f));
    return;
  }

  c.paint(starPath(m, r), tone(0x2a1408));
  c.paint(starPath(m, r * 0.86f), gradient(ink::lightGold, tone(0xb5741c), 0, o.h()));
  for (int i = 0; i < 5; ++i) {  // a facet beside each point
    float tip = float(i) * float(M_PI) * 0.4f - float(M_PI) / 2;
    float notch = tip + float(M_PI) / 5;
    bool isLit = i < 2 || i == 4;  // the upper ones
    c.paint(Path{m,
                 {m.x + std::cos(tip) * r * 0.84f, m.y + std::sin(tip) * r * 0.84f},
                 {m.x + std::cos(notch) * r * 0.39f, m.y + std::sin(notch) * r * 0.39f}},
            tone(0xfff6c8, isLit ? 0.6f : 0.3f));
  }
}

void lock(Canvas& c, const Options& o) {
  float k = o.w() / 40;
  Canvas in = c.placed({o.w() / 2, o.h() / 2}, k);
  bool isOpen = o.has("open");
  Path shackle = Path::oval({isOpen ? -9.f : 0.f, -5}, {8.5f, 10}, 180, 360);
  in.stroke(shackle, even(6.5f), tone(0x1c120c));
  in.stroke(shackle, even(3.6f), tone(0xd9d2c2));
  in.paint([](Vec2 p) { return box(p, {0, 6}, {14.5f, 11.5f}, 4); }, tone(0x1c120c));
  in.paint([](Vec2 p) { return box(p, {0, 6}, {12.9f, 9.9f}, 3); }, gradient(ink::lightGold, ink::darkGold, -4, 16));
  in.paint([](Vec2 p) { return std::min(disc(p, {0, 4}, 3), box(p, {0, 8}, {1.4f, 4})); }, tone(0x2a1608));
}

// An arrow to the right; "left", "up" and "down" turn it. Its points lie from -1 to 1.
void arrow(Canvas& c, const Options& o) {
  bool isUpright = o.has("up") || o.has("down");
  float sign = o.has("left") || o.has("up") ? -1 : 1;
  Tone base = o.tone(ink::gold);
  auto turned = [&](std::initializer_list<Vec2> points) {
    Path path;
    for (Vec2 p : points) {
      Vec2 q = isUpright ? Vec2{p.y, p.x * sign} : Vec2{p.x * sign, p.y};
      path.add({o.w() / 2 * (1 + q.x), o.h() / 2 * (1 + q.y)});
    }
    return path;
  };

  Path body = turned({{0.92f, 0},
                      {0.05f, 0.85f},
                      {0.05f, 0.38f},
                      {-0.85f, 0.3f},
                      {-0.6f, 0},
                      {-0.85f, -0.3f},
                      {0.05f, -0.38f},
                      {0.05f, -0.85f}});
  c.draw(body, gradient(paler(base, 0.45f), lit(base, 0.75f), 0, o.h()), std::max(1.6f, o.w() * 0.05f), tone(0x2a1408));
}

void plus(Canvas& c, const Options& o) {
  Vec2 m = o.centre();
  float r = std::min(m.x, m.y);
  float half = r * 0.2f;  // of a stroke's width
  bool isCross = o.has("cross");
  Tone base = o.tone(ink::lightGold);
  auto shape = [=](Vec2 p) {
    Vec2 q = p - m;
    if (isCross) q = Vec2{q.x + q.y, q.y - q.x} * 0.7071f;  // turned by an eighth
    return std::min(box(q, {}, {r * 0.62f, half}, half * 0.4f), box(q, {}, {half, r * 0.62f}, half * 0.4f));
  };
  c.paint([=](Vec2 p) { return shape({p.x, p.y - 1}) - 2; }, tone(0x120905, 0.75f), 2.4f);
  c.paint(shape, gradient(paler(base, 0.3f), lit(base, 0.85f), 0, o.h()));
}

// The medals of the first three places of a ranking.
void medal(Canvas& c, const Options& o) {
  int place = std::clamp(o.number(1), 1, 3);
  constexpr Tone metals[] = {tone(0xe9b23c), tone(0xb9c2c8), tone(0xc07a45)};
  Tone metal = metals[place - 1];
  float k = o.w() / 60;
  Canvas in = c.placed({o.w() / 2, o.h() / 2}, k);

  // the ribbons
  for (float side : {-1.f, 1.f}) {
    in.draw(Path{{side * 4, 6}, {side * 20, 24}, {side * 12, 23}, {side * 9, 29}, {side * 1, 12}},
            gradient(paler(ink::red, 0.1f), lit(ink::red, 0.6f), 6, 28), 1.2f);
  }

  // the disc, with its place on it
  in.paint(
      [](Vec2 p) {  // scalloped edge
        float a = std::atan2(p.y + 5, p.x);
        return disc(p, {0, -5}, 20 + 1.3f * std::cos(a * 12));
      },
      tone(0x2a1608));
  in.paint([](Vec2 p) { return disc(p, {0, -5}, 18.6f); }, gradient(paler(metal, 0.5f), lit(metal, 0.6f), -24, 14));
  in.paint([](Vec2 p) { return disc(p, {0, -5}, 14.4f); }, gradient(lit(metal, 0.6f), paler(metal, 0.2f), -20, 10));
  constexpr std::string_view names[] = {"壹", "贰", "叁"};
  in.write(names[place - 1], {0, -5}, {21, tone(0xfffbe8), tone(0xffe9b8), tone(0x2a1608), 1.2f});
}

void clock(Canvas& c, const Options& o) {
  float k = o.w() / 30;
  Canvas in = c.placed(o.centre(), k);
  in.paint([](Vec2 p) { return disc(p, {}, 14); }, tone(0x1c120c));
  in.paint([](Vec2 p) { return disc(p, {}, 12.6f); }, gradient(ink::lightGold, ink::darkGold, -12, 12));
  in.paint([](Vec2 p) { return disc(p, {}, 9.8f); }, tone(0xfaf0d8));
  in.stroke(Path{{0, 0}, {0, -7}}, even(2.2f), ink::black);
  in.stroke(Path{{0, 0}, {5, 2.5f}}, even(2.2f), ink::red);
}

void die(Canvas& c, const Options& o) {
  float k = o.w() / 64;
  Canvas in = c.placed(o.centre(), k);
  in.draw(rounded({{-24, -24}, {24, -24}, {24, 24}, {-24, 24}}), gradient(tone(0xffffff), tone(0xcfc4ae), -26, 28),
          2.2f);

  int number = std::clamp(o.number(1), 1, 6);
  auto dot = [&](float x, float y) {
    in.paint([=](Vec2 p) { return disc(p, {x, y}, number == 1 ? 7.f : 4.6f); },
             number == 1 || number == 4 ? ink::red : tone(0x2a1c14));
  };

  if (number & 1) dot(0, 0);
  if (number > 1) {
    dot(-11, -11);
    dot(11, 11);
  }
  if (number > 3) {
    dot(11, -11);
    dot(-11, 11);
  }
  if (number == 6) {
    dot(-11, 0);
    dot(11, 0);
  }
}

// A round plate in a golden ring.
void discSign(Canvas& c, const Options& o) {
  Tone base = o.tone(ink::jade);
  Vec2 m = o.centre();
  c.paint([=](Vec2 p) { return disc(p, m, m.x); }, lit(base, 0.35f));
  c.paint([=](Vec2 p) { return disc(p, m, m.x - 2); }, gradient(ink::lightGold, ink::deepGold, 0, o.h()));
  c.paint([=](Vec2 p) { return disc(p, m, m.x - 4.5f); }, gradient(paler(base, 0.2f), lit(base, 0.6f), 0, o.h()));
}

// The ring around what is chosen on the map.
void ring(Canvas& c, const Options& o) {
  Tone base = paler(o.tone(ink::red), 0.12f);
  Vec2 m = o.centre();
  for (float margin : {3.f, 9.f})
    c.outline(Path::oval(m, {m.x - margin, m.y - margin * 0.6f}), even(margin < 5 ? 4.f : 1.6f).trembling(0.5f),
              faded(base, 0.9f));
}

// A round stand for troops.
void pedestal(Canvas& c, const Options& o) {
  Tone base = o.tone(ink::azure);
  Vec2 m{o.w() / 2, o.h() * 0.44f};
  float halfWidth = o.w() / 2 - 2;
  float halfHeight = o.h() * 0.4f;
  c.paint(Path::oval({m.x, m.y + o.h() * 0.14f}, {halfWidth, halfHeight}), tone(0x140c08));
  c.draw(Path::oval(m, {halfWidth, halfHeight}), gradient(paler(base, 0.1f), lit(base, 0.45f), 0, o.h()), 1.6f);
  c.outline(Path::oval(m, {halfWidth * 0.93f, halfHeight * 0.9f}), even(1.6f).trembling(0.1f), ink::lightGold);
  c.paint(Path::oval(m, {halfWidth * 0.78f, halfHeight * 0.72f}), faded(lit(base, 0.4f), 0.8f));
  c.outline(Path::oval(m, {halfWidth * 0.78f, halfHeight * 0.72f}), even(1).trembling(0.1f),
            faded(ink::lightGold, 0.5f));
}

// A face for chats; what it feels follows its number.
void smile(Canvas& c, const Options& o) {
  int id = o.number(1);
  Canvas in = c.placed(o.centre(), o.w() / 62);
  in.paint([](Vec2 p) { return disc(p, {0, 1.5f}, 28); }, faded(ink::shadow, 0.4f), 3);
  in.draw(Path::oval({}, {27, 27}), gradient(tone(0xffe88a), tone(0xeea02c), -27, 27), 2, tone(0x6b3a0c));
  Tone dark = tone(0x4a2408);
  int eyes = id % 5;
  int mouth = id / 5 % 5;
  int extra = id % 7;  // 2: a drop of sweat, 4: red cheeks, else nothing

  // eyes: open, laughing, slanting, two hearts, wide open
  for (float s : {-1.f, 1.f}) {
    Vec2 m{s * 10, -5};
    if (eyes == 0) in.paint([=](Vec2 p) { return oval(p, m, {3.4f, 5}); }, dark);
    if (eyes == 1) in.stroke(Path::oval(m, {5, 5}, 190, 350), tapered(3, 0.6f, 0.6f), dark);
    if (eyes == 2) in.stroke(Path{{m.x - 5, m.y + s * 3}, {m.x + 5, m.y - s * 3}}, tapered(3, 0.8f, 0.8f), dark);
    if (eyes == 3) drawThing(in, "heart", m, 14);
    if (eyes == 4) {
      in.draw(Path::oval(m, {6, 6}), tone(0xffffff), 1.4f, dark);
      in.paint([=](Vec2 p) { return disc(p, {m.x, m.y + 1}, 2.6f); }, dark);
    }
  }

  // mouth: smiling, laughing, sad, surprised, crooked
  if (mouth == 0) in.stroke(Path::oval({0, 5}, {11, 9}, 20, 160), tapered(3, 0.4f, 0.4f), dark);
  if (mouth == 1) in.draw(rounded({{-12, 7}, {0, 9}, {12, 7}, {7, 18}, {-7, 18}}), tone(0xa8301c), 1.6f, dark);
  if (mouth == 2) in.stroke(Path::oval({0, 19}, {10, 8}, 200, 340), tapered(3, 0.4f, 0.4f), dark);
  if (mouth == 3) in.draw(Path::oval({0, 13}, {4.5f, 6}), tone(0x7a2414), 1.5f, dark);
  if (mouth == 4) in.stroke(Path{{-9, 13}, {9, 11}}, tapered(3, 0.7f, 0.7f), dark);

  if (extra == 2) drawThing(in, "drop", {19, 4}, 14);
  if (extra == 4)
    for (float s : {-17.f, 17.f}) in.paint([=](Vec2 p) { return disc(p, {s, 6}, 5); }, tone(0xe8603a, 0.55f), 5);
}

constexpr Look kLooks[] = {{"dot", dot, "COLOUR"},
                           {"star", star, "empty"},
                           {"lock", lock, "open"},
                           {"arrow", arrow, "COLOUR left up down"},
                           {"plus", plus, "COLOUR cross"},
                           {"medal", medal},
                           {"clock", clock},
                           {"dice", die},
                           {"disc", discSign, "COLOUR"},
                           {"ring", ring, "COLOUR"},
                           {"pedestal", pedestal, "COLOUR"},
                           {"smile", smile}};

}  // namespace

std::span<const Look> signLooks() { return kLooks; }

}  // namespace paint
