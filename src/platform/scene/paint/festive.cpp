// Letters and thumbs, and what activities are played with: doors, levers, lions, crackers.
#include "platform/scene/paint/look.h"
#include "platform/scene/paint/things.h"

namespace paint {

namespace {

using namespace stuff;

constexpr Tone kSkin = tone(0xeebf92);

void thumb(Canvas& c) {  // sleeve, hand, the bent fingers
  c.draw(Path::rectangle({-29, -4, 12, 30}), shiny(tone(0x2f6f94), -4, 26), 2);
  c.draw(rounded({{-17, 0}, {-8, -8}, {-3, -28}, {7, -28}, {9, -14}, {6, -4}, {20, -4}, {24, 2}, {21, 24}, {-17, 24}}),
         shiny(kSkin, -40, 60), 2.2f);
  for (float y : {3.5f, 10.5f, 17.5f}) c.stroke(line({{8, y}, {15, y - 0.5f}, {23, y}}), tapered(1.6f, 0.5f, 1), dark);
}

void speech(Canvas& c) {
  c.draw(rounded({{-24, -20}, {24, -20}, {28, -4}, {24, 11}, {-2, 12}, {-14, 26}, {-13, 12}, {-24, 11}, {-28, -4}}),
         shiny(page, -40, 60), 2.4f);
  for (float x : {-12.f, 0.f, 12.f}) c.paint([=](Vec2 p) { return disc(p, {x, -4}, 3.6f); }, writing);
}

// Two that follow each other in a circle. Their button makes half a turn when it is pressed, after which they have to
// look the same.
void arrows(Canvas& c) {
  constexpr float radius = 20, from = 195, to = 318;
  for (float turn : {0.f, 180.f}) {
    float angle = (to + turn) * float(M_PI) / 180;
    Vec2 out{std::cos(angle), std::sin(angle)};
    Vec2 on{-out.y, out.x};
    Vec2 end = out * radius;
    c.stroke(Path::oval({}, {radius, radius}, from + turn, to + turn), tapered(8, 0.8f, 1), page);
    c.paint(Path{end + out * 12, end + on * 17, end - out * 12}, page);
  }
}

void openLetter(Canvas& c) {
  c.draw({{-26, 0}, {0, -25}, {26, 0}}, shiny(tone(0xd9c291), -26, 20), 2);
  c.draw(Path::rectangle({-19, -21, 38, 36}), shiny(page, -40, 90), 1.6f);
  for (float x : {-11.f, -3.5f, 4.f, 11.5f})
    c.stroke(line({{x, -16}, {x, x > 10 ? -4.f : 2.f}}), tapered(2, 0.8f, 0.4f).trembling(0.6f), writing);
  c.draw({{-26, 0}, {0, 14}, {26, 0}, {26, 23}, {-26, 23}}, shiny(tone(0xf0e0bb), -6, 44), 2);
  for (float s : {-1.f, 1.f})  // the seal is broken
    c.draw({{s * 2, 7}, {s * 8, 8}, {s * 9, 15}, {s * 3, 20}, {s * 1.5f, 15}, {s * 4, 12}}, shiny(silk, 6, 22), 1.2f);
}

void brush(Canvas& c) {  // paper with writing, handle, wet hairs
  c.draw(Path::rectangle({-24, -8, 40, 34}), shiny(page, -30, 70), 1.8f);
  for (float x : {-17.f, -9.f, -1.f})
    c.stroke(line({{x, -2}, {x, 19}}), tapered(2.2f, 0.8f, 0.4f).trembling(0.6f), writing);
  c.stroke(Path{{10, 10}, {26, -26}}, even(6), dark);
  c.stroke(Path{{10, 10}, {26, -26}}, even(3.6f), tone(0xb5712e));
  c.draw(rounded({{6, 8}, {13, 11}, {9, 19}, {3, 24}, {4, 15}}), tone(0x2a211d), 1.2f);
}

void tent(Canvas& c) {  // pole and pennant, cloth, its red top, the way in
  c.stroke(Path{{0, -18}, {0, -30}}, even(2.4f), dark);
  c.draw({{1, -30}, {15, -26}, {1, -21}}, shiny(silk, -30, -20), 1.3f);
  c.draw({{-29, 23}, {-21, -2}, {0, -20}, {21, -2}, {29, 23}}, shiny(tone(0xe6d3a4), -20, 34), 2.2f);
  for (float s : {-1.f, 1.f}) c.draw({{0, -20}, {s * 21, -2}, {s * 14, 0}}, shiny(silk, -20, 2), 1.2f);
  c.draw({{-9, 23}, {-3, 1}, {3, 1}, {9, 23}}, tone(0x2c1a12), 1.6f);
  c.draw({{-9, 23}, {-3, 1}, {-11, 12}}, shiny(tone(0xf3e4bd), 0, 26), 1.3f);
}

void crown(Canvas& c) {  // with red stones
  c.draw({{-23, 18}, {-28, -12}, {-13, 1}, {0, -22}, {13, 1}, {28, -12}, {23, 18}}, shiny(tone(0xf0b93c), -24, 22),
         2.2f);
  c.draw(Path::rectangle({-23, 13, 46, 9}), shiny(brass, 12, 24), 1.8f);
  for (Vec2 m : {Vec2{-28, -14}, Vec2{0, -24}, Vec2{28, -14}})
    c.draw(Path::oval(m, {4, 4}), shiny(silk, m.y - 4, m.y + 5), 1.4f);
  c.draw(Path::oval({0, 5}, {5, 6}), shiny(silk, -2, 12), 1.4f);
}

void calendar(Canvas& c) {
  c.draw(Path::rectangle({-23, -21, 46, 46}), shiny(page, -40, 80), 2.2f);
  c.draw(Path::rectangle({-23, -21, 46, 13}), shiny(silk, -22, -6), 2);
  for (float x : {-12.f, 12.f}) c.stroke(Path{{x, -27}, {x, -16}}, even(4), dark);
  c.write("七", {0, 8}, 27, tone(0x3a261a));
}

// A lion's head as dancers carry it: mane, face, eyes and brows, nose, mouth with its teeth.
void lion(Canvas& c) {
  for (int i = 0; i < 13; ++i) {
    float a = float(i) * 0.4833f;  // thirteenths of a turn
    Vec2 m{std::sin(a) * 22, -std::cos(a) * 21};
    c.draw(Path::oval(m, {7.5f, 7.5f}), shiny(i & 1 ? tone(0xf6d27a) : tone(0xe88f2c), m.y - 8, m.y + 9), 1.6f);
  }

  c.draw(rounded({{0, -21}, {17, -14}, {20, 4}, {12, 19}, {-12, 19}, {-20, 4}, {-17, -14}}),
         shiny(tone(0xd23a24), -24, 24), 2);
  for (float s : {-1.f, 1.f}) {
    c.draw(Path::oval({s * 8.5f, -5}, {6, 6.5f}), tone(0xfffaf0), 1.6f);
    c.paint([=](Vec2 p) { return disc(p, {s * 7.5f, -4}, 3); }, ink::black);
    c.stroke(line({{s * 3, -12}, {s * 10, -15}, {s * 17, -10}}), tapered(3.4f, 0.8f, 0.4f), ink::lightGold);
  }

  c.draw(rounded({{-6, 2}, {6, 2}, {5, 7}, {0, 9}, {-5, 7}}), shiny(brass, 0, 10), 1.4f);
  c.draw(rounded({{-13, 10}, {0, 12}, {13, 10}, {9, 20}, {-9, 20}}), tone(0x5a120a), 1.5f);
  for (float x : {-6.f, 0.f, 6.f}) c.paint(Path::rectangle({x - 2.2f, 11.5f, 4.4f, 4}), page);
}

// Bronze doors in a frame of stone.
void doorFrame(Canvas& c) {
  c.draw(Path::rectangle({-28, -29, 56, 58}), shiny(tone(0xb3a68f), -30, 40), 2.2f);
  c.paint(Path::rectangle({-22, -21, 44, 50}), tone(0x1a0f0a));
}

void door(Canvas& c) {
  doorFrame(c);
  for (float s : {-1.f, 1.f}) {
    c.draw({{s * 0.6f, -21}, {s * 22, -21}, {s * 22, 28}, {s * 0.6f, 28}}, shiny(tone(0x3f7a66), -22, 34), 1.6f);
    for (int i = 0; i < 6; ++i)
      c.draw(Path::oval({s * (7 + float(i % 2) * 9), -14 + float(i / 2) * 9}, {2.4f, 2.4f}), ink::lightGold, 1);
    c.outline(Path::oval({s * 6, 17}, {3.6f, 4.4f}), even(2.4f), brass);
  }
}

void openDoor(Canvas& c) {
  doorFrame(c);
  c.paint(Path::rectangle({-22, -21, 44, 49}),
          [](Vec2 p) { return mix(tone(0xfff2b4), tone(0xa8531a), length({p.x, (p.y - 8) * 0.8f}) / 26); });
  for (float s : {-1.f, 1.f})
    c.draw({{s * 22, -21}, {s * 13, -15}, {s * 13, 29}, {s * 22, 28}}, shiny(tone(0x3f7a66), -22, 34), 1.6f);
}

void lever(Canvas& c, float top) {  // rod, foot, red knob
  c.stroke(Path{{0, 15}, {0, top}}, even(7.5f), dark);
  c.stroke(Path{{0, 15}, {0, top}}, even(4.6f), steel);
  c.draw(rounded({{-13, 13}, {13, 13}, {17, 27}, {-17, 27}}), shiny(brass, 10, 30), 2);
  c.draw(Path::oval({0, top}, {9, 9}), shiny(tone(0xd8321f), top - 9, top + 10), 2);
  c.paint([=](Vec2 p) { return disc(p, {-3, top - 3.5f}, 2.2f); }, tone(0xffffff, 0.7f), 2);
}

void leverUp(Canvas& c) { lever(c, -20); }
void leverDown(Canvas& c) { lever(c, 6); }

void firecracker(Canvas& c) {  // fuse, sparks, barrel with two bands
  c.stroke(line({{12, -14}, {17, -24}, {25, -25}}), tapered(2.6f, 1, 0.6f), tone(0x6b4a2c));
  for (int i = 0; i < 8; ++i) {
    float angle = float(i) * 0.785f;  // eighths of a turn
    c.stroke(Path{{25, -25}, {25 + std::cos(angle) * 7, -25 + std::sin(angle) * 7}}, tapered(2, 1, 0.2f),
             tone(0xffb52e));
  }
  c.paint([](Vec2 p) { return disc(p, {25, -25}, 3); }, tone(0xfff6c8));

  c.draw({{-25, 9}, {3, -20}, {20, -3}, {-8, 26}}, shiny(tone(0xd23a24), -20, 28), 2.2f);
  for (float t : {0.12f, 0.8f}) {
    Vec2 from{-25 + 28 * t, 9 - 29 * t};
    Vec2 to{from.x + 17, from.y + 17};
    Vec2 along{4, -4.1f};
    c.draw({from, to, to + along, from + along}, shiny(ink::gold, from.y, to.y), 1.2f);
  }
  c.write("福", {-2, 3}, 17, ink::lightGold);
}

void diceCup(Canvas& c) {  // with two bands of brass
  c.draw(rounded({{-15, -25}, {15, -25}, {23, 20}, {0, 26}, {-23, 20}}), shiny(tone(0x6b3a22), -26, 30), 2.2f);
  for (float y : {-13.f, 9.f}) {
    float half = y < 0 ? 17.5f : 21.5f;
    c.draw({{-half, y}, {half, y}, {half + 1, y + 6}, {-half - 1, y + 6}}, shiny(brass, y, y + 7), 1.3f);
  }
  c.draw(Path::oval({0, -25}, {15, 4}), shiny(tone(0x8c5230), -30, -20), 1.6f);
  shine(c, {{-14, -4}, {-15, 4}}, 3);
}

constexpr Thing kThings[] = {{"thumb", thumb},
                             {"speech", speech},
                             {"openLetter", openLetter},
                             {"arrows", arrows},
                             {"brush", brush},
                             {"tent", tent},
                             {"crown", crown},
                             {"calendar", calendar},
                             {"lion", lion},
                             {"door", door},
                             {"openDoor", openDoor},
                             {"lever", leverUp},
                             {"leverDown", leverDown},
                             {"firecracker", firecracker},
                             {"diceCup", diceCup}};

// A wheel of fortune, one border of its sectors at the top: "wheel 8 red".
void wheel(Canvas& c, const Options& o) {
  Vec2 m = o.centre();
  int count = std::clamp(o.number(8), 2, 64);
  float r = m.x - 3;
  float inner = r * 0.9f;
  float sector = 2 * float(M_PI) / float(count);

  // The sectors have two colours by turns. If their number is odd, the last one has a third colour, since both others
  // are beside it.
  bool isOdd = count % 2;
  Tone first = o.tone(ink::red);
  Tone second = isOdd ? ink::red : tone(0xf3dfae);
  Tone third = ink::jade;

  c.paint([=](Vec2 p) { return disc(p, {m.x, m.y + 2}, r); }, faded(ink::shadow, 0.6f), 5);
  c.paint([=](Vec2 p) { return disc(p, m, r); }, dark);
  c.paint([=](Vec2 p) { return disc(p, m, r - 2); }, gradient(ink::lightGold, ink::darkGold, m.y - r, m.y + r));
  c.paint([=](Vec2 p) { return disc(p, m, inner + 2); }, dark);
  c.paint([=](Vec2 p) { return disc(p, m, inner); },
          [=](Vec2 p, float d) {
            float turn = (std::atan2(p.x - m.x, m.y - p.y) + 2 * float(M_PI)) / sector;
            float part = turn - std::floor(turn);
            int place = int(turn) % count;
            Tone face = place & 1 ? second : first;
            if (isOdd && place == count - 1) face = third;
            float border = std::min(part, 1 - part) * sector * length(p - m);  // to the next sector
            return mix(ink::deepGold, lit(face, 0.72f + 0.4f * -d / inner), smoothstep(0.8f, 2, border));
          });

  for (int i = 0; i < count; ++i) {
    float angle = (float(i) + 0.5f) * sector;
    Vec2 at{m.x + std::sin(angle) * (r + inner) / 2, m.y - std::cos(angle) * (r + inner) / 2};
    c.draw(Path::oval(at, {r * 0.028f, r * 0.028f}), tone(0xfff6c8), 1.2f);
  }
}

// What points at its prize, about the middle of the wheel.
void needle(Canvas& c, const Options& o) {
  Vec2 m = o.centre();
  float r = o.w() * 0.36f;
  c.draw({{m.x, 3}, {m.x + r * 0.7f, m.y - r * 0.5f}, {m.x - r * 0.7f, m.y - r * 0.5f}}, shiny(brass, 0, m.y), 2.4f);
  c.draw(Path::oval(m, {r, r}), shiny(brass, m.y - r, m.y + r), 2.4f);
  c.draw(Path::oval(m, {r * 0.74f, r * 0.74f}), shiny(silk, m.y - r, m.y + r), 1.6f);
}

// A pack of gifts. Its wrapping and what lies before it follow its number.
void pack(Canvas& c, const Options& o) {
  constexpr std::string_view gifts[] = {"gold", "helmet", "gem", "sword", "hammer", "scroll", "token", "grain"};
  constexpr Tone wraps[] = {tone(0xb8321f), tone(0x2f7d63), tone(0x2f6a9a), tone(0x7a4a9a), tone(0xc98a24)};
  int id = std::max(0, o.number(1) - 1);
  Tone wrap = wraps[id % 5];
  Tone ribbon = id % 5 == 4 ? silk : tone(0xf2c04c);  // a red one on the yellow wrapping

  Canvas in = c.placed({o.w() / 2, o.h() / 2}, o.w() / 66);
  in.scaleOutlines(std::sqrt(66 / o.w()));  // a large pack isn't drawn with a thicker brush
  in.shadow({0, 27}, {27, 5}, 0.5f);

  if (id % 3 == 1) {  // a cloth, knotted above
    in.draw(rounded({{-9, -12}, {9, -12}, {25, 4}, {25, 21}, {12, 27}, {-12, 27}, {-25, 21}, {-25, 4}}),
            shiny(wrap, -16, 34), 1.5f);
    for (float s : {-1.f, 1.f}) {
      in.draw(rounded({{s * 2, -13}, {s * 9, -27}, {s * 22, -24}, {s * 13, -12}}), shiny(wrap, -28, 0), 1.4f);
      in.stroke(line({{s * 4, -10}, {s * 13, 4}, {s * 15, 22}}), tapered(1.2f, 0.6f, 0.2f).trembling(0.2f),
                lit(wrap, 0.45f));
    }
    in.draw(Path::oval({0, -12}, {6, 5}), shiny(ribbon, -18, -6), 1.4f);
  } else if (id % 3 == 2) {  // a box of lacquer, open and full
    in.draw(rounded({{-24, -2}, {-27, -20}, {-14, -26}, {14, -26}, {27, -20}, {24, -2}}),
            shiny(lit(wrap, 0.6f), -28, 0), 1.5f);
    in.paint([](Vec2 p) { return oval(p, {0, -2}, {25, 14}); }, tone(0xffe08a, 0.85f), 14);
    for (Vec2 m : {Vec2{-13, -1}, Vec2{12, -1}, Vec2{0, -6}}) coin(in, m, 8);
    in.draw({{-25, 3}, {25, 3}, {23, 26}, {-23, 26}}, shiny(wrap, 0, 30), 1.5f);
    in.draw(Path::rectangle({-25, 3, 50, 4}), shiny(ribbon, 2, 8), 1.1f);
  } else {  // a box with a ribbon and a bow
    in.draw(Path::rectangle({-22, -9, 44, 35}), shiny(wrap, -12, 32), 1.5f);
    in.draw(Path::rectangle({-25, -16, 50, 10}), shiny(paler(wrap, 0.12f), -18, -4), 1.4f);
    in.draw(Path::rectangle({-4.5f, -16, 9, 42}), shiny(ribbon, -16, 30), 1.1f);
    for (float s : {-1.f, 1.f})
      in.draw(rounded({{0, -16}, {s * 6, -28}, {s * 18, -27}, {s * 14, -17}}), shiny(ribbon, -28, -15), 1.3f);
  }

  drawThing(in, gifts[id % std::size(gifts)], {15, 15}, 30);
}

// For Blend::Erase, which keeps what is there only where the picture is opaque: this one's clear middle makes the hole.
void hole(Canvas& c, const Options& o) {
  c.wash([m = o.centre()](Vec2 p) { return tone(0xffffff, smoothstep(m.x * 0.6f, m.x * 0.95f, length(p - m))); });
}

constexpr Look kLooks[] = {{"wheel", wheel, "COLOUR"}, {"needle", needle}, {"pack", pack}, {"hole", hole}};

}  // namespace

std::span<const Thing> festive() { return kThings; }
std::span<const Look> festiveLooks() { return kLooks; }

}  // namespace paint
