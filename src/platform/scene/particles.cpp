#include "platform/scene/particles.h"

#include <bit>
#include <map>

#include "platform/core/fault.h"
#include "platform/core/files.h"
#include "platform/core/until_restart.h"
#include "platform/scene/corners.h"
#include "platform/scene/layout_value.h"
#include "platform/scene/pictures.h"

// ---- the files

namespace {

constexpr float kToRadians = 0.017453292f;
constexpr size_t kLongestText = 1 << 16;

UntilRestart<std::map<std::string, ParticleStyle, std::less<>>> styles;

std::string_view takeWord(std::string_view& line) {
  line.remove_prefix(std::min(line.find_first_not_of(" \t\r"), line.size()));
  std::string_view word = line.substr(0, line.find_first_of(" \t\r"));
  line.remove_prefix(word.size());
  return word;
}

float number(std::string_view text) {
  float value = layout::number(text);
  if (std::fabs(value) > 1e5f) throw BadValue{"too much: " + std::string(text)};
  return value;
}

Varied varied(std::string_view& line) {
  Varied v{number(takeWord(line))};
  std::string_view rest = line;
  std::string_view next = takeWord(rest);
  if (next.starts_with("+-")) {
    v.by = number(next.substr(2));
    line = rest;
  }
  return v;
}

// "10 +-4 to 2": from birth to end. Without "to" it stays the same.
void fromTo(std::string_view& line, Varied& from, Varied& to) {
  from = to = varied(line);
  std::string_view rest = line;
  if (takeWord(rest) == "to") {
    to = varied(rest);
    line = rest;
  }
}

void tint(VariedColor& color, std::string_view text) {
  Color c = layout::colour(text);
  color[0] = {float(c.r) / 255};
  color[1] = {float(c.g) / 255};
  color[2] = {float(c.b) / 255};
}

Vec2 twoNumbers(std::string_view& line) {
  float x = number(takeWord(line));
  return {x, number(takeWord(line))};
}

const struct {
  std::string_view key;
  void (*read)(ParticleStyle&, std::string_view& line);
} lines[] = {
    {"picture",
     [](ParticleStyle& s, std::string_view& l) {
       std::string name = layout::pictureName(takeWord(l));
       layout::picture(name);  // fails if there is no such picture
       s.picture = std::move(name);
       if (std::string_view how = takeWord(l); !how.empty())
         s.blend = layout::choice(how, {std::pair<std::string_view, Blend>{"add", Blend::Additive}});
     }},
    {"rate", [](ParticleStyle& s, std::string_view& l) { s.rate = number(takeWord(l)); }},
    {"burst", [](ParticleStyle& s, std::string_view& l) { s.burst = layout::whole(takeWord(l)); }},
    {"duration", [](ParticleStyle& s, std::string_view& l) { s.duration = number(takeWord(l)); }},
    {"delay", [](ParticleStyle& s, std::string_view& l) { s.delay = number(takeWord(l)); }},
    {"ahead", [](ParticleStyle& s, std::string_view& l) { s.ahead = number(takeWord(l)); }},
    {"area", [](ParticleStyle& s, std::string_view& l) { s.area = twoNumbers(l); }},
    {"life", [](ParticleStyle& s, std::string_view& l) { s.life = varied(l); }},
    {"angle", [](ParticleStyle& s, std::string_view& l) { s.angle = varied(l); }},
    {"speed", [](ParticleStyle& s, std::string_view& l) { s.speed = varied(l); }},
    {"gravity", [](ParticleStyle& s, std::string_view& l) { s.gravity = twoNumbers(l); }},
    {"drag", [](ParticleStyle& s, std::string_view& l) { s.drag = number(takeWord(l)); }},
    {"sway", [](ParticleStyle& s, std::string_view& l) { s.sway = number(takeWord(l)); }},
    {"size", [](ParticleStyle& s, std::string_view& l) { fromTo(l, s.size, s.endSize); }},
    {"turn", [](ParticleStyle& s, std::string_view& l) { s.turn = varied(l); }},
    {"spin", [](ParticleStyle& s, std::string_view& l) { s.spin = varied(l); }},
    {"along", [](ParticleStyle& s, std::string_view&) { s.along = true; }},
    {"color",
     [](ParticleStyle& s, std::string_view& l) {
       std::string_view first = takeWord(l);
       std::string_view rest = l;
       tint(s.color, first);
       tint(s.endColor, first);
       if (takeWord(rest) == "to") {
         tint(s.endColor, takeWord(rest));
         l = rest;
       }
     }},
    {"opacity", [](ParticleStyle& s, std::string_view& l) { fromTo(l, s.color[3], s.endColor[3]); }},
    {"fadeIn", [](ParticleStyle& s, std::string_view& l) { s.fadeIn = number(takeWord(l)); }},
};

ParticleStyle parse(const std::string& path, std::string_view text) {
  ParticleStyle style;
  if (text.size() > kLongestText) {
    reportFault(path + ": too long");
    return style;
  }

  for (int number = 1; !text.empty(); ++number) {
    std::string_view line = text.substr(0, text.find('\n'));
    text.remove_prefix(std::min(text.size(), line.size() + 1));
    auto wrong = [&](const std::string& what) { reportFault(path + ":" + std::to_string(number) + ": " + what); };
    std::string_view key = takeWord(line);
    if (key.empty() || key[0] == '#') continue;
    auto known = std::find_if(std::begin(lines), std::end(lines), [=](auto& l) { return l.key == key; });
    if (known == std::end(lines)) {
      wrong("unknown: " + std::string(key));
      continue;
    }

    try {
      known->read(style, line);
      if (std::string_view rest = takeWord(line); !rest.empty() && rest[0] != '#')
        wrong("too much: " + std::string(rest));
    } catch (const BadValue& bad) {
      wrong(bad.why);
    }
  }
  return style;
}

}  // namespace

const ParticleStyle& ParticleStyle::named(std::string_view name) {
  auto known = styles->find(name);
  if (known != styles->end()) return known->second;
  std::string path = "particle/" + std::string(name) + ".plist";
  if (Files::find(path).empty()) reportFault("no " + path);
  return styles->emplace(name, parse(path, Files::read(path))).first->second;
}

// ---- the node

std::shared_ptr<Node> Particles::copy() const { return std::shared_ptr<Node>(new Particles(*this)); }

void Particles::setStyle(const ParticleStyle& style) {
  static uint32_t systems = 0;

  style_ = style;
  flying_.clear();
  passed_ = -style.delay;
  due_ = 0;
  seed_ = ++systems << 16;
  frame_ = Pictures::find(style.picture);
  setTexture(frame_.texture);
  setBlend(style.blend);

  float longest = std::max(0.f, style.life.value + style.life.by);
  float flyTogether = float(std::max(0, style.burst)) + std::max(0.f, style.rate) * longest + 1;
  room_ = size_t(std::min(flyTogether, float(most)));
  willWriteQuads(room_);

  hasBegun_ = false;
  if (isRunning()) onEnter();
}

void Particles::onEnter() {
  world_ = worldTransform();
  startUpdates();
  if (std::exchange(hasBegun_, true)) return;
  constexpr float stride = 0.1f, longestAhead = 30;
  for (float left = std::min(style_.ahead, longestAhead); left > 0; left -= stride) step(stride);
}

void Particles::update(float seconds) {
  const bool isEndless = style_.rate > 0 && style_.duration <= 0;
  // What never ends needs only 20 steps a second. Free particles take one in each frame: between steps their node would
  // carry them along.
  setUpdatesOnBeat(isEndless && !isFree_);
  if (isFree_) stayOnScreen();
  step(seconds);
  markChanged();
}

void Particles::step(float seconds) {
  float slower = std::max(0.f, 1 - style_.drag * seconds);
  for (Particle& p : flying_) {
    p.age += seconds;
    p.speed = p.speed * slower + style_.gravity * seconds;
    p.at = p.at + p.speed * seconds;
    p.turn += p.spin * seconds;
  }
  std::erase_if(flying_, [](const Particle& p) { return p.age >= p.life; });

  const bool isFirst = passed_ <= 0;
  passed_ += seconds;
  if (passed_ <= 0 || !texture()) return;
  if (isFirst)
    for (int i = std::min(style_.burst, int(most)); i > 0; --i) send();
  if (style_.duration > 0 && passed_ > style_.duration) return;
  due_ = std::min(due_ + style_.rate * seconds, float(most));
  for (; due_ >= 1; --due_) send();
}

void Particles::send() {
  if (flying_.size() >= room_) return;
  Particle& particle = flying_.emplace_back();
  float angle = pick(style_.angle) * kToRadians;
  float speed = pick(style_.speed);
  particle.at = {style_.area.x * random(), style_.area.y * random()};
  particle.speed = {std::cos(angle) * speed, std::sin(angle) * speed};
  particle.age = 0;
  particle.life = std::max(0.01f, pick(style_.life));
  particle.size = pick(style_.size);
  particle.endSize = pick(style_.endSize);
  particle.turn = pick(style_.turn);
  particle.spin = pick(style_.spin);

  for (size_t i = 0; i < 4; ++i) {
    particle.color[i] = pick(style_.color[i]);
    particle.endColor[i] = pick(style_.endColor[i]);
  }
}

// Their places count in the node's space, so they are moved against the node's own movement.
void Particles::stayOnScreen() {
  Transform now = worldTransform();
  if (now.a * now.d == now.b * now.c) return;
  Transform back = now.inverse() * world_;
  float larger = std::sqrt(std::fabs(back.a * back.d - back.b * back.c));
  for (Particle& p : flying_) {
    p.at = back * p.at;
    p.speed = {back.a * p.speed.x + back.c * p.speed.y, back.b * p.speed.x + back.d * p.speed.y};
    p.size *= larger;
    p.endSize *= larger;
  }
  world_ = now;
}

// The seed only counts; its bits are mixed here.
float Particles::random() {
  seed_ += 0x9e3779b9;
  uint32_t v = seed_;
  v = (v ^ v >> 16) * 0x21f0aaad;
  v = (v ^ v >> 15) * 0x735a2d97;
  v ^= v >> 15;
  return float(v >> 8) / float(1 << 23) - 1;
}

// Takes a quad whose longer side is 1 to where the particle flies, and makes it as large as `size`.
inline Transform Particles::placeOf(const Particle& p, float size) const {
  Vec2 up{0, 1};
  Vec2 at = p.at;
  float speed = style_.along ? std::sqrt(p.speed.x * p.speed.x + p.speed.y * p.speed.y) : 0;
  if (speed > 0) up = p.speed * (1 / speed);
  if (p.turn != 0) {
    Vec2 turn = direction(p.turn);
    up = {up.x * turn.x + up.y * turn.y, up.y * turn.x - up.x * turn.y};
  }
  // Their lives differ, so they don't all swing the same way at a time.
  if (style_.sway != 0) at.x += style_.sway * std::sin(p.age * 2 + p.life * 20);
  return {up.y * size, -up.x * size, up.x * size, up.y * size, at.x, at.y};
}

void Particles::writeQuads(Vertex* v, const Transform& world, uint32_t nodeColor) {
  const Channels own = __builtin_convertvector(std::bit_cast<Bytes>(nodeColor), Channels);
  const Rect& pixels = frame_.pixels;
  const Texture& texture = *frame_.texture;
  float longer = std::max(pixels.width, pixels.height);
  float width = pixels.width / longer;
  float height = pixels.height / longer;
  const Quad quad{-width / 2,
                  -height / 2,
                  width,
                  height,
                  texture.u(pixels.x),
                  texture.v(pixels.y),
                  texture.u(pixels.right()),
                  texture.v(pixels.top())};

  for (const Particle& p : flying_) {
    float part = p.age / p.life;
    float size = std::max(0.f, p.size + (p.endSize - p.size) * part);
    Channels color = p.color + (p.endColor - p.color) * part;
    color = color < 0 ? Channels{} : color;
    color = color > 1 ? Channels{1, 1, 1, 1} : color;
    float opacity = part < style_.fadeIn ? color[3] * part / style_.fadeIn : color[3];
    color[3] = 1;  // colours are premultiplied: below, the opacity scales all four parts
    // Whole numbers, as in a Color.
    Channels tint = __builtin_convertvector(__builtin_convertvector(color * 255, Numbers), Channels);
    Bytes shown = __builtin_convertvector(own * tint * opacity / 255, Bytes);
    writeCorners(v, quad, world * placeOf(p, size), std::bit_cast<uint32_t>(shown));
    v += 4;
  }
}
