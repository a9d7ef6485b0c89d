// Seals, icon grounds and their frames, painted words and digits, badges and small signs.
#include <fmt/format.h>

#include "platform/scene/paint/look.h"

namespace paint {

namespace {

std::vector<std::string_view> characters(std::string_view text) {
  std::vector<std::string_view> all;
  while (!text.empty()) {
    size_t bytes = 1;
    while (bytes < text.size() && (uint8_t(text[bytes]) & 0xc0) == 0x80) ++bytes;
    all.push_back(text.substr(0, bytes));
    text.remove_prefix(bytes);
  }
  return all;
}

// One below the other.
void column(Canvas& c, std::string_view text, const Rect& area, Lettering brush) {
  std::vector<std::string_view> all = characters(text);
  float step = area.height / float(all.size());
  brush.size = std::min(step * 0.98f, area.width);
  for (size_t i = 0; i < all.size(); ++i)
    c.write(all[i], {area.x + area.width / 2, area.y + step * (float(i) + 0.5f)}, brush);
}

// A stamp: uneven edge, worn face, a character or two.
void seal(Canvas& c, const Order& o) {
  Tone base = o.tone(ink::red);
  Vec2 m = o.centre();
  float size = std::min(o.w(), o.h()), fine = 38 / size;
  bool round = o.has("round");
  auto face = [=](Vec2 p) {
    float d = round ? disc(p, m, m.x - 1.2f) : box(p, m, {m.x - 1.2f, m.y - 1.2f}, size * 0.12f);
    return d + size * 0.035f * (clouds(p.x * 0.3f * fine, p.y * 0.3f * fine, 3) - 0.45f);
  };
  c.paint([=](Vec2 p) { return face({p.x - 0.6f, p.y - 1.4f}); }, tone(0x0c0604, 0.4f), 2.5f);
  c.paint(face, [=](Vec2 p, float d) {
    Tone q = lit(base, 0.86f + 0.3f * clouds(p.x * 0.2f * fine, p.y * 0.2f * fine, 3));
    float worn = smooth(0.62f, 0.74f, clouds(p.x * fine + 30, p.y * fine, 3));
    return mix(q, paler(base, 0.45f), worn * (d > -size * 0.14f ? 0.8f : 0.3f));
  });
  float ring = size * 0.1f;
  c.paint([=](Vec2 p) { return std::fabs(face(p) + ring) - size * 0.018f; }, clear(ink::cream, 0.85f));
  std::string_view text = o.text();
  if (text.empty()) return;
  if (o.h() > o.w() * 1.5f)
    return column(c, text, {ring * 1.2f, ring * 1.6f, o.w() - 2.4f * ring, o.h() - 3.2f * ring}, {});
  Lettering brush{size * 0.64f};
  float wide = brush.width(text), room = o.w() - 2.6f * ring;
  if (wide > room) brush.size *= room / wide;
  c.write(text, m, brush);
}

// The ground of an icon: colour under a dark rim, lit from above.
void ground(Canvas& c, const Order& o, Tone base) {
  Vec2 m = o.centre();
  float fine = 76 / o.w();
  c.paint(
      [=](Vec2 p) {
        return box(p, m, {m.x, m.y}, 5 / fine);
      },
      [=](Vec2 p, float d) {
        float far = length({p.x - m.x, p.y - m.y * 0.75f}) / o.w() * 1.5f;
        Tone q = mix(paler(base, 0.3f), lit(base, 0.42f), far);
        q = lit(q, 0.9f + 0.22f * clouds(p.x * 0.09f * fine, p.y * 0.09f * fine, 3));
        return mix(lit(base, 0.2f), q, smooth(0, 3.5f / fine, -d));
      });
}

// Icon colours follow their number, so that neighbours differ.
Tone varied(int id) {
  constexpr Tone all[] = {tone(0x8f3a2a), tone(0x2f6d5c), tone(0x35627c), tone(0x69507f),
                          tone(0x9a7230), tone(0x6d5a45), tone(0x4c6a3a), tone(0x7c4a5a)};
  return all[size_t(id * 5 + id / 8) % std::size(all)];
}

// What an icon shows that has only a number, by the kind of its group.
constexpr std::string_view goods[] = {"chest", "scroll", "flask",   "gem",       "token",  "bag",
                                      "book",  "pill",   "pendant", "sealStone", "jar",    "coins",
                                      "key",   "map",    "gift",    "cup",       "letter", "blossom"};
constexpr std::string_view arms[] = {"sword", "armour", "helmet",  "shield", "spear", "bow",
                                     "sabre", "horse",  "pendant", "banner", "drum",  "token"};
constexpr std::string_view skills[] = {"fire",  "swords", "lightning", "shield", "drop", "eye",  "heart",
                                       "spear", "fan",    "wheel",     "book",   "drum", "snow", "skull"};

std::string_view thingFor(const Order& o) {
  size_t id = size_t(std::max(0, o.number()));
  if (o.has("any")) return goods[id % std::size(goods)];
  if (o.has("arms")) return arms[id % std::size(arms)];
  if (o.has("skill")) return skills[id % std::size(skills)];
  return {};
}

void icon(Canvas& c, const Order& o) {
  ground(c, o, o.tone(varied(o.number())));
  if (drawThing(c, thingFor(o), o.centre(), o.h() * 0.84f)) return;
  for (auto& word : o.words)
    if (drawThing(c, word, o.centre(), o.h() * 0.84f)) return;
  std::string_view text = o.text();
  Lettering brush{o.h() * 0.72f, tone(0xfff6dc), tone(0xf3d79a), tone(0x1c100a, 0.85f), o.h() * 0.022f};
  float wide = brush.width(text);
  if (wide > o.w() * 0.86f) brush.size *= o.w() * 0.86f / wide;
  c.write(text, o.centre(), brush);
}

// The ring around an icon; its colour, the quality, glows inwards.
void frame(Canvas& c, const Order& o) {
  Tone base = o.tone(qualityTone(o.number(1)));
  Vec2 m = o.centre();
  auto at = [=](float in, float corner) { return [=](Vec2 p) { return box(p, m, {m.x - in, m.y - in}, corner); }; };
  auto ring = [=](float from, float to, float corner) {
    return [=](Vec2 p) { return std::max(at(from, corner)(p), -at(to, corner - (to - from) * 0.6f)(p)); };
  };
  c.paint(at(6, 5), [=](Vec2, float d) { return clear(paler(base, 0.25f), 0.75f * (1 - smooth(0, 13, -d))); });
  c.paint(ring(0, 7, 9), tone(0x160d08));
  c.paint(ring(1.2f, 5.8f, 8), [=](Vec2 p, float) {
    float shine = 0.5f + 0.5f * std::sin((p.x - p.y) * 0.05f + 1);
    return mix(paler(base, 0.5f * shine), lit(base, 0.62f), p.y / o.h());
  });
  c.paint([=](Vec2 p) { return std::fabs(at(1.7f, 8)(p)) - 0.5f; }, fall(ink::lightGold, tone(0xa57a30), 0, o.h()));
  c.paint([=](Vec2 p) { return std::fabs(at(5.6f, 5)(p)) - 0.45f; }, fall(tone(0xb98a3c), ink::lightGold, 0, o.h()));
  if (o.has("plain")) return;
  for (float x : {5.f, o.w() - 5}) {  // studs in the corners
    for (float y : {5.f, o.h() - 5}) {
      c.paint([=](Vec2 p) { return std::fabs(p.x - x) + std::fabs(p.y - y) - 4.4f; }, tone(0x160d08));
      c.paint([=](Vec2 p) { return std::fabs(p.x - x) + std::fabs(p.y - y) - 3; },
              fall(ink::lightGold, ink::gold, y - 2, y + 2));
    }
  }
}

// A framed ground of its own, for slots and pictures without a frame.
void plate(Canvas& c, const Order& o) {
  Vec2 m = o.centre();
  Tone base = o.tone(tone(0x2b1d15));
  auto at = [=](float in, float corner) { return [=](Vec2 p) { return box(p, m, {m.x - in, m.y - in}, corner); }; };
  c.paint([=](Vec2 p) { return box(p, {m.x, m.y + 2}, {m.x - 1, m.y - 1}, 8); }, tone(0x0c0604, 0.5f), 5);
  c.paint(at(0, 8), ink::black);
  c.paint(at(1.4f, 7), fall(ink::lightGold, tone(0x8a6220), 0, o.h()));
  c.paint(at(4, 5), lit(base, 0.35f));
  c.paint(at(5, 4), [=](Vec2 p, float) {
    float far = length({p.x - m.x, p.y - m.y * 0.85f}) / o.w() * 1.6f;
    return lit(mix(paler(base, 0.2f), lit(base, 0.6f), far), 0.93f + 0.14f * clouds(p.x * 0.09f, p.y * 0.09f));
  });
  if (!o.text().empty()) {
    Lettering brush{o.h() * 0.62f, tone(0xfff6dc), tone(0xf3d79a), tone(0x1c100a, 0.85f), o.h() * 0.02f};
    float wide = brush.width(o.text());
    if (wide > o.w() * 0.74f) brush.size *= o.w() * 0.74f / wide;
    c.write(o.text(), m, brush);
  }
}

struct Letters {
  std::string_view name;
  Tone top, bottom, rim;
};
constexpr Letters letterings[] = {{"gold", tone(0xfff3b0), tone(0xf0a93a), tone(0x5e1608)},
                                  {"white", tone(0xffffff), tone(0xe6dcc8), tone(0x1d120c)},
                                  {"red", tone(0xff9a6a), tone(0xe23a22), tone(0x3c0a05)},
                                  {"green", tone(0xdcffc8), tone(0x58c95a), tone(0x0c3a1e)},
                                  {"blue", tone(0xe0f6ff), tone(0x58a8dc), tone(0x0e2c48)},
                                  {"violet", tone(0xf6e2ff), tone(0xb070dc), tone(0x35104e)},
                                  {"grey", tone(0xe0dcd4), tone(0xa29c92), tone(0x221e1a)},
                                  {"ink", tone(0x2e211a), tone(0x1a110c), tone(0xf4e6c4)}};

Lettering lettering(const Order& o, float size) {
  const Letters* chosen = &letterings[0];
  for (auto& l : letterings)
    if (o.has(l.name)) chosen = &l;
  return {size, chosen->top, chosen->bottom, chosen->rim, std::clamp(size * 0.07f, 1.f, 3.4f)};
}

// Painted words: titles, names of places, captions.
void word(Canvas& c, const Order& o) {
  std::string_view text = o.text();
  Lettering brush = lettering(o, o.h() * 0.8f);
  float wide = brush.width(text), room = o.w() - 2 * brush.rim - 1;
  if (wide > room) brush.size *= room / wide;
  if (o.has("tall")) return column(c, text, {o.w() * 0.05f, 0, o.w() * 0.9f, o.h()}, brush);
  c.write(text, o.centre(), brush);
}

// Ten digits side by side in equal cells.
void digits(Canvas& c, const Order& o) {
  float cell = o.w() / 10;
  Lettering brush = lettering(o, o.h() * 1.16f);  // digits leave the lower part of their line free
  float wide = brush.width("8") * 0.92f;
  if (wide > cell - 2 * brush.rim) brush.size *= (cell - 2 * brush.rim) / wide;
  for (int i = 0; i < 10; ++i) c.write(std::to_string(i), {cell * (float(i) + 0.5f), o.h() / 2}, brush);
}

// A rubber-stamp verdict, set askew: "已领取".
void stamp(Canvas& c, const Order& o) {
  Tone base = o.tone(ink::red);
  Vec2 m = o.centre();
  auto worn = [=](Vec2 p) {
    return clear(lit(base, 1.1f), 1 - 0.8f * smooth(0.6f, 0.7f, clouds(p.x * 0.35f, p.y * 0.35f, 3)));
  };
  for (float in : {2.f, 6.f})
    c.paint(
        [=](Vec2 p) {
          return std::fabs(box(p, m, {m.x - in, m.y - in}, 6)) - (in < 3 ? 1.4f : 0.5f);
        },
        [=](Vec2 p, float) { return worn(p); });
  Tone bright = paler(base, 0.25f);
  Lettering brush{(o.h() - 14) * 0.95f, bright, bright, tone(0x1a0c08, 0.7f), 1.3f};
  float wide = brush.width(o.text());
  if (wide > o.w() - 18) brush.size *= (o.w() - 18) / wide;
  c.write(o.text(), m, brush);
}

// Dark ground under a count, a little of the quality's colour in it.
void badge(Canvas& c, const Order& o) {
  Tone base = o.tone(qualityTone(o.number(7)));
  Vec2 m = o.centre();
  c.paint([=](Vec2 p) { return box(p, m, m, 5); }, clear(mix(tone(0x120a07), lit(base, 0.5f), 0.45f), 0.88f));
  c.paint(
      [=](Vec2 p) {
        return std::fabs(box(p, m, {m.x - 0.8f, m.y - 0.8f}, 4.4f)) - 0.4f;
      },
      clear(paler(base, 0.3f), 0.55f));
}

// A round red mark: something waits here.
void dot(Canvas& c, const Order& o) {
  Vec2 m = o.centre();
  Tone base = o.tone(tone(0xd2301c));
  c.paint([=](Vec2 p) { return disc(p, {m.x, m.y + 0.8f}, m.x - 1); }, tone(0x200804, 0.6f), 2);
  c.paint([=](Vec2 p) { return disc(p, m, m.x - 1); }, tone(0xfff0d0));
  c.paint([=](Vec2 p) { return disc(p, m, m.x - 2.6f); },
          [=](Vec2 p, float) {
            return mix(paler(base, 0.3f), lit(base, 0.75f), length({p.x - m.x * 0.8f, p.y - m.y * 0.6f}) / m.x);
          });
  if (!o.text().empty()) c.write(o.text(), m, {o.h() * 0.6f, ink::cream, ink::cream, ink::black, 0, false});
}

Path starPath(Vec2 m, float radius) {
  Path path;
  for (int i = 0; i < 10; ++i) {
    float a = float(i) * float(M_PI) / 5 - float(M_PI) / 2, r = i % 2 ? radius * 0.46f : radius;
    path.add({m.x + std::cos(a) * r, m.y + std::sin(a) * r});
  }
  return path;
}

void star(Canvas& c, const Order& o) {
  Vec2 m{o.w() / 2, o.h() * 0.53f};
  float r = o.w() * 0.5f;
  bool empty = o.has("empty");
  c.paint(starPath(m, r), tone(0x2a1408));
  c.paint(starPath(m, r * 0.86f),
          fall(empty ? tone(0x5a4a3c) : ink::lightGold, empty ? tone(0x3a2e26) : tone(0xb5741c), 0, o.h()));
  if (empty) return;
  for (int i = 0; i < 5; ++i) {  // facets
    float a = float(i) * float(M_PI) * 0.4f - float(M_PI) / 2, b = a + float(M_PI) / 5;
    c.paint(Path{m,
                 {m.x + std::cos(a) * r * 0.84f, m.y + std::sin(a) * r * 0.84f},
                 {m.x + std::cos(b) * r * 0.39f, m.y + std::sin(b) * r * 0.39f}},
            tone(0xfff6c8, i < 2 || i == 4 ? 0.6f : 0.3f));
  }
}

void lock(Canvas& c, const Order& o) {
  float s = o.w() / 40;
  Canvas in = c.placed({o.w() / 2, o.h() / 2}, s);
  bool open = o.has("open");
  Path bow = Path::oval({open ? -9.f : 0.f, -5}, {8.5f, 10}, 180, 360);
  in.stroke(bow, {6.5f, 1, 1, 0}, tone(0x1c120c));
  in.stroke(bow, {3.6f, 1, 1, 0}, tone(0xd9d2c2));
  in.paint([](Vec2 p) { return box(p, {0, 6}, {14.5f, 11.5f}, 4); }, tone(0x1c120c));
  in.paint([](Vec2 p) { return box(p, {0, 6}, {12.9f, 9.9f}, 3); }, fall(ink::lightGold, tone(0x9a6a22), -4, 16));
  in.paint([](Vec2 p) { return std::min(disc(p, {0, 4}, 3), box(p, {0, 8}, {1.4f, 4})); }, tone(0x2a1608));
}

// An arrow to the right; "left", "up" and "down" turn it.
void arrow(Canvas& c, const Order& o) {
  bool upright = o.has("up") || o.has("down");
  float sign = o.has("left") || o.has("up") ? -1 : 1;
  Tone base = o.tone(ink::gold);
  auto turned = [&](std::initializer_list<Vec2> points) {
    Path path;
    for (Vec2 p : points) {
      Vec2 q = upright ? Vec2{p.y, p.x * sign} : Vec2{p.x * sign, p.y};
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
  c.draw(body, fall(paler(base, 0.45f), lit(base, 0.75f), 0, o.h()), std::max(1.6f, o.w() * 0.05f), tone(0x2a1408));
}

void plus(Canvas& c, const Order& o) {
  Vec2 m = o.centre();
  float r = std::min(m.x, m.y), thick = r * 0.2f;
  bool minus = o.has("minus"), cross = o.has("cross");
  Tone base = o.tone(ink::lightGold);
  auto shape = [=](Vec2 p) {
    Vec2 q = p - m;
    if (cross) q = Vec2{q.x + q.y, q.y - q.x} * 0.7071f;
    float across = box(q, {}, {r * 0.62f, thick}, thick * 0.4f);
    return minus ? across : std::min(across, box(q, {}, {thick, r * 0.62f}, thick * 0.4f));
  };
  c.paint([=](Vec2 p) { return shape({p.x, p.y - 1}) - 2; }, tone(0x120905, 0.75f), 2.4f);
  c.paint(shape, fall(paler(base, 0.3f), lit(base, 0.85f), 0, o.h()));
}

// Places one to three.
void medal(Canvas& c, const Order& o) {
  int place = std::clamp(o.number(1), 1, 3);
  constexpr Tone metals[] = {tone(0xe9b23c), tone(0xb9c2c8), tone(0xc07a45)};
  Tone metal = metals[place - 1];
  float s = o.w() / 60;
  Canvas in = c.placed({o.w() / 2, o.h() / 2}, s);
  for (float side : {-1.f, 1.f})
    in.draw(Path{{side * 4, 6}, {side * 20, 24}, {side * 12, 23}, {side * 9, 29}, {side * 1, 12}},
            fall(paler(ink::red, 0.1f), lit(ink::red, 0.6f), 6, 28), 1.2f);
  in.paint(
      [](Vec2 p) {  // scalloped edge
        float a = std::atan2(p.y + 5, p.x);
        return disc(p, {0, -5}, 20 + 1.3f * std::cos(a * 12));
      },
      tone(0x2a1608));
  in.paint([](Vec2 p) { return disc(p, {0, -5}, 18.6f); }, fall(paler(metal, 0.5f), lit(metal, 0.6f), -24, 14));
  in.paint([](Vec2 p) { return disc(p, {0, -5}, 14.4f); }, fall(lit(metal, 0.6f), paler(metal, 0.2f), -20, 10));
  constexpr std::string_view names[] = {"壹", "贰", "叁"};
  in.write(names[place - 1], {0, -5}, {21, tone(0xfffbe8), tone(0xffe9b8), tone(0x2a1608), 1.2f});
}

void clock(Canvas& c, const Order& o) {
  float s = o.w() / 30;
  Canvas in = c.placed(o.centre(), s);
  in.paint([](Vec2 p) { return disc(p, {}, 14); }, tone(0x1c120c));
  in.paint([](Vec2 p) { return disc(p, {}, 12.6f); }, fall(ink::lightGold, tone(0x9a6a22), -12, 12));
  in.paint([](Vec2 p) { return disc(p, {}, 9.8f); }, tone(0xfaf0d8));
  in.stroke(Path{{0, 0}, {0, -7}}, {2.2f, 1, 1, 0}, ink::black);
  in.stroke(Path{{0, 0}, {5, 2.5f}}, {2.2f, 1, 1, 0}, ink::red);
}

// A soft light: rays and a glow, added to what is below or just laid over it.
void glow(Canvas& c, const Order& o) {
  Tone base = o.tone(tone(0xffe7a8));
  Vec2 m = o.centre();
  bool rays = o.has("rays");
  c.wash([=](Vec2 p) {
    Vec2 q{(p.x - m.x) / m.x, (p.y - m.y) / m.y};
    float r = length(q);
    if (r >= 1) return Tone{};
    float light = (1 - r) * (1 - r);
    if (rays) light *= 0.35f + 0.9f * noise(std::atan2(q.y, q.x) * 5.1f + 40, 3);
    return clear(base, within01(light * 1.3f));
  });
}

// The nth character of a text: "character 3 天下大吉".
void character(Canvas& c, const Order& o) {
  std::vector<std::string_view> all = characters(o.text());
  size_t n = size_t(std::max(1, o.number(1)));
  if (n <= all.size()) c.write(all[n - 1], o.centre(), {o.h() * 0.86f, tone(0x3a261a), tone(0x1c110b)});
}

void die(Canvas& c, const Order& o) {
  float s = o.w() / 64;
  Canvas in = c.placed(o.centre(), s);
  in.draw(Path::curve({{-24, -24}, {24, -24}, {24, 24}, {-24, 24}}), fall(tone(0xffffff), tone(0xcfc4ae), -26, 28),
          2.2f);
  int n = std::clamp(o.number(1), 1, 6);
  auto dot = [&](float x, float y) {
    in.paint(
        [=](Vec2 p) {
          return disc(p, {x, y}, n == 1 ? 7.f : 4.6f);
        },
        n == 1 || n == 4 ? ink::red : tone(0x2a1c14));
  };
  if (n & 1) dot(0, 0);
  if (n > 1) dot(-11, -11), dot(11, 11);
  if (n > 3) dot(11, -11), dot(-11, 11);
  if (n == 6) dot(-11, 0), dot(11, 0);
}

void discSign(Canvas& c, const Order& o) {
  Tone base = o.tone(ink::jade);
  Vec2 m = o.centre();
  c.paint([=](Vec2 p) { return disc(p, m, m.x); }, lit(base, 0.35f));
  c.paint([=](Vec2 p) { return disc(p, m, m.x - 2); }, fall(ink::lightGold, tone(0x8a6220), 0, o.h()));
  c.paint([=](Vec2 p) { return disc(p, m, m.x - 4.5f); }, fall(paler(base, 0.2f), lit(base, 0.6f), 0, o.h()));
}

// Around what is chosen on the map.
void ring(Canvas& c, const Order& o) {
  Tone base = paler(o.tone(ink::red), 0.12f);
  Vec2 m = o.centre();
  for (float in : {3.f, 9.f})
    c.stroke(Path::oval(m, {m.x - in, m.y - in * 0.6f}), {in < 5 ? 4.f : 1.6f, 1, 1, 0.5f}, clear(base, 0.9f), true);
}

// A round stand for troops.
void pedestal(Canvas& c, const Order& o) {
  Tone base = o.tone(ink::azure);
  Vec2 m{o.w() / 2, o.h() * 0.44f};
  float x = o.w() / 2 - 2, y = o.h() * 0.4f;
  c.paint(Path::oval({m.x, m.y + o.h() * 0.14f}, {x, y}), tone(0x140c08));
  c.draw(Path::oval(m, {x, y}), fall(paler(base, 0.1f), lit(base, 0.45f), 0, o.h()), 1.6f);
  c.stroke(Path::oval(m, {x * 0.93f, y * 0.9f}), {1.6f, 1, 1, 0.1f}, fall(ink::lightGold, ink::gold, 0, 1)({}, 0),
           true);
  c.paint(Path::oval(m, {x * 0.78f, y * 0.72f}), clear(lit(base, 0.4f), 0.8f));
  c.stroke(Path::oval(m, {x * 0.78f, y * 0.72f}), {1, 1, 1, 0.1f}, clear(ink::lightGold, 0.5f), true);
}

// Places in a formation: six posts, some of them manned.
void formation(Canvas& c, const Order& o) {
  ground(c, o, tone(0x3c5a6e));
  int id = o.number(1);
  for (int i = 0; i < 9; ++i) {
    Vec2 m{o.w() * (0.24f + 0.26f * float(i % 3)), o.h() * (0.24f + 0.26f * float(i / 3))};
    bool manned = (id * 37 + i * i * 11 + i) % 9 < 5;
    c.paint([=](Vec2 p) { return disc(p, m, o.w() * 0.095f); }, tone(0x140c08, 0.8f));
    c.paint([=](Vec2 p) { return disc(p, m, o.w() * 0.075f); }, manned ? ink::lightGold : tone(0x2a3c48));
  }
}

// A piece of a seal that is put together from nine.
void piece(Canvas& c, const Order& o) {
  int n = std::clamp(int(o.word(1).empty() ? 1 : o.word(1).front() - '0'), 1, 9) - 1;
  Order whole{{o.w() * 3, o.h() * 3}, {"green", "寿"}};
  Canvas in = c.placed({-o.w() * float(n % 3), -o.h() * float(n / 3)}, 1);
  seal(in, whole);
}

// A face for chats; what it feels follows its number.
void smile(Canvas& c, const Order& o) {
  int id = o.number(1);
  Canvas in = c.placed(o.centre(), o.w() / 62);
  in.paint([](Vec2 p) { return disc(p, {0, 1.5f}, 28); }, tone(0x0c0604, 0.4f), 3);
  in.draw(Path::oval({}, {27, 27}), fall(tone(0xffe88a), tone(0xeea02c), -27, 27), 2, tone(0x6b3a0c));
  Tone dark = tone(0x4a2408);
  int eyes = id % 5, mouth = id / 5 % 5, extra = id % 7;
  for (float s : {-1.f, 1.f}) {
    Vec2 m{s * 10, -5};
    if (eyes == 0) in.paint([=](Vec2 p) { return oval(p, m, {3.4f, 5}); }, dark);
    if (eyes == 1) in.stroke(Path::oval(m, {5, 5}, 190, 350), {3, 0.6f, 0.6f, 0}, dark);
    if (eyes == 2) in.stroke(Path{{m.x - 5, m.y - s * 3}, {m.x + 5, m.y + s * 3}}, {3, 0.8f, 0.8f, 0}, dark);
    if (eyes == 3) drawThing(in, "heart", m, 14);
    if (eyes == 4)
      in.draw(Path::oval(m, {6, 6}), tone(0xffffff), 1.4f, dark), in.paint(
                                                                      [=](Vec2 p) {
                                                                        return disc(p, {m.x, m.y + 1}, 2.6f);
                                                                      },
                                                                      dark);
  }
  if (mouth == 0) in.stroke(Path::oval({0, 5}, {11, 9}, 20, 160), {3, 0.4f, 0.4f, 0}, dark);
  if (mouth == 1) in.draw(Path::curve({{-12, 7}, {0, 9}, {12, 7}, {7, 18}, {-7, 18}}), tone(0xa8301c), 1.6f, dark);
  if (mouth == 2) in.stroke(Path::oval({0, 19}, {10, 8}, 200, 340), {3, 0.4f, 0.4f, 0}, dark);
  if (mouth == 3) in.draw(Path::oval({0, 13}, {4.5f, 6}), tone(0x7a2414), 1.5f, dark);
  if (mouth == 4) in.stroke(Path{{-9, 13}, {9, 11}}, {3, 0.7f, 0.7f, 0}, dark);
  if (extra == 2) drawThing(in, "drop", {19, 4}, 14);
  if (extra == 4)
    for (float s : {-17.f, 17.f}) in.paint([=](Vec2 p) { return disc(p, {s, 6}, 5); }, tone(0xe8603a, 0.55f), 5);
}

// A burst of ink behind a number.
void splash(Canvas& c, const Order& o) {
  Tone base = o.tone(ink::red);
  Vec2 m = o.centre();
  c.wash([=](Vec2 p) {
    Vec2 q{(p.x - m.x) / m.x, (p.y - m.y) / m.y};
    float r = length(q), ray = noise(std::atan2(q.y, q.x) * 6 + 40, 2), reach = 0.45f + 0.55f * ray * ray;
    return clear(lit(base, 0.7f + 0.5f * ray), 0.85f * (1 - smooth(reach * 0.8f, reach, r)));
  });
}

// The name of the game in brush strokes, with its seal.
void logo(Canvas& c, const Order& o) {
  Lettering brush{o.h() * 0.82f, tone(0xfff6c8), tone(0xe8962c), tone(0x4a120a), 4};
  float wide = brush.width(o.text());
  if (wide > o.w() * 0.9f) brush.size *= o.w() * 0.9f / wide;
  c.paint(
      [m = o.centre()](Vec2 p) {
        return oval(p, m, {m.x * 0.9f, m.y * 0.6f});
      },
      tone(0x1a0c06, 0.45f), o.h() * 0.5f);
  c.write(o.text(), {o.w() * 0.48f, o.h() * 0.5f}, brush);
  Canvas corner = c.placed({o.w() * 0.5f + std::min(wide, o.w() * 0.9f) / 2 - 6, o.h() * 0.62f}, 1);
  seal(corner, {{o.h() * 0.24f, o.h() * 0.24f}, {"red", "印"}});
}

constexpr Look looks[] = {{"seal", seal, 2},
                          {"icon", icon},
                          {"frame", frame},
                          {"plate", plate, 4, 14},
                          {"word", word},
                          {"digits", digits},
                          {"stamp", stamp},
                          {"badge", badge, 0, 6},
                          {"dot", dot},
                          {"star", star},
                          {"lock", lock},
                          {"arrow", arrow},
                          {"plus", plus},
                          {"medal", medal},
                          {"clock", clock},
                          {"glow", glow},
                          {"character", character},
                          {"dice", die},
                          {"disc", discSign},
                          {"ring", ring},
                          {"pedestal", pedestal},
                          {"formation", formation},
                          {"piece", piece},
                          {"smile", smile},
                          {"splash", splash},
                          {"logo", logo}};

}  // namespace

std::span<const Look> signLooks() { return looks; }

}  // namespace paint
