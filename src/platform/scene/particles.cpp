#include "platform/scene/particles.h"

#include <bit>
#include <map>

#include "platform/core/characters.h"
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
    v.deviation = number(next.substr(2));
    line = rest;
  }
  return v;
}

// "10 +-4 to 2": from birth to end. Without "to" the number stays the same.
void readFromTo(std::string_view& line, Varied& from, Varied& to) {
  from = to = varied(line);
  std::string_view rest = line;
  if (takeWord(rest) == "to") {
    to = varied(rest);
    line = rest;
  }
}

// Leaves the opacity as it is.
void setColor(VariedColor& color, std::string_view text) {
  const Color c = layout::colour(text);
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
  void (*read)(ParticleStyle&, std::string_view& line);  // takes the words behind the key off the line
} kProperties[] = {
    {"picture",
     [](ParticleStyle& s, std::string_view& l) {
       std::string name = layout::pictureName(takeWord(l));
       layout::picture(name);  // fails if there is no such picture
       s.picture = std::move(name);
       const std::string_view blend = takeWord(l);
       if (!blend.empty())
         s.blend = layout::choice(blend, {std::pair<std::string_view, Blend>{"add", Blend::Additive}});
     }},
    {"rate", [](ParticleStyle& s, std::string_view& l) { s.rate = number(takeWord(l)); }},
    {"burst", [](ParticleStyle& s, std::string_view& l) { s.burst = layout::wholeNumber(takeWord(l)); }},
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
    {"size", [](ParticleStyle& s, std::string_view& l) { readFromTo(l, s.size, s.endSize); }},
    {"turn", [](ParticleStyle& s, std::string_view& l) { s.turn = varied(l); }},
    {"spin", [](ParticleStyle& s, std::string_view& l) { s.spin = varied(l); }},
    {"along", [](ParticleStyle& s, std::string_view&) { s.along = true; }},
    {"color",
     [](ParticleStyle& s, std::string_view& l) {
       std::string_view first = takeWord(l);
       std::string_view rest = l;
       setColor(s.color, first);
       setColor(s.endColor, first);
       if (takeWord(rest) == "to") {
         setColor(s.endColor, takeWord(rest));
         l = rest;
       }
     }},
    {"opacity", [](ParticleStyle& s, std::string_view& l) { readFromTo(l, s.color[3], s.endColor[3]); }},
    {"fadeIn", [](ParticleStyle& s, std::string_view& l) { s.fadeIn = number(takeWord(l)); }},
};

ParticleStyle parse(const std::string& path, std::string_view text) {
  ParticleStyle style;
  if (text.size() > kLongestText) {
    reportFault(path + ": too long");
    return style;
  }

  for (int lineNumber = 1; !text.empty(); ++lineNumber) {
    std::string_view line = takeUntil(text, '\n');
    auto fault = [&](const std::string& what) { reportFault(path + ":" + std::to_string(lineNumber) + ": " + what); };
    const std::string_view key = takeWord(line);
    if (key.empty() || key[0] == '#') continue;
    auto property = std::ranges::find_if(kProperties, [=](auto& known) { return known.key == key; });
    if (property == std::end(kProperties)) {
      fault("unknown: " + std::string(key));
      continue;
    }

    try {
      property->read(style, line);
      const std::string_view next = takeWord(line);
      if (!next.empty() && next[0] != '#') fault("too much: " + std::string(next));
    } catch (const BadValue& bad) {
      fault(bad.why);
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

std::shared_ptr<Node> Particles::copyWithoutChildren() const { return std::shared_ptr<Node>(new Particles(*this)); }

void Particles::setStyle(const ParticleStyle& style) {
  static uint32_t stylesSet = 0;  // so that no two nodes look alike

  style_ = style;
  flying_.clear();
  passed_ = -style.delay;
  due_ = 0;
  ++stylesSet;
  seed_ = stylesSet << 16;
  frame_ = Pictures::find(style.picture);
  setTexture(frame_.texture);
  setBlend(style.blend);

  const float longestLife = std::max(0.f, style.life.value + style.life.deviation);
  const float flyTogether = float(std::max(0, style.burst)) + std::max(0.f, style.rate) * longestLife + 1;
  mostFlying_ = size_t(std::min(flyTogether, float(most)));
  willWriteQuads(mostFlying_);

  hasBegun_ = false;
  if (isRunning()) onEnter();
}

void Particles::onEnter() {
  world_ = worldTransform();
  startUpdates();
  if (std::exchange(hasBegun_, true)) return;
  constexpr float stepLength = 0.1f, longestAhead = 30;  // s
  for (float left = std::min(style_.ahead, longestAhead); left > 0; left -= stepLength) step(stepLength);
}

void Particles::update(float seconds) {
  const bool isEndless = style_.rate > 0 && style_.duration <= 0;
  // Particles that never end need only 20 steps a second. Free ones take a step in each frame: between steps their node
  // would carry them along.
  setUpdatesOnBeat(isEndless && !isFree_);
  if (isFree_) keepPlacesOnScreen();
  step(seconds);
  markChanged();
}

void Particles::step(float seconds) {
  const float keptSpeed = std::max(0.f, 1 - style_.drag * seconds);  // a part of it
  for (Particle& p : flying_) {
    p.age += seconds;
    p.speed = p.speed * keptSpeed + style_.gravity * seconds;
    p.at = p.at + p.speed * seconds;
    p.turn += p.spin * seconds;
  }
  std::erase_if(flying_, [](const Particle& p) { return p.age >= p.life; });

  const bool isFirstStep = passed_ <= 0;
  passed_ += seconds;
  if (passed_ <= 0 || !texture()) return;
  if (isFirstStep)
    for (int i = std::min(style_.burst, int(most)); i > 0; --i) sendParticle();
  if (style_.duration > 0 && passed_ > style_.duration) return;
  due_ = std::min(due_ + style_.rate * seconds, float(most));
  for (; due_ >= 1; --due_) sendParticle();
}

void Particles::sendParticle() {
  if (flying_.size() >= mostFlying_) return;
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
void Particles::keepPlacesOnScreen() {
  const Transform newWorld = worldTransform();
  const bool isFlat = newWorld.a * newWorld.d == newWorld.b * newWorld.c;
  if (isFlat) return;  // there is no way back from a scale of 0
  const Transform back = newWorld.inverse() * world_;
  const float scale = std::sqrt(std::fabs(back.a * back.d - back.b * back.c));
  for (Particle& p : flying_) {
    p.at = back * p.at;
    p.speed = {back.a * p.speed.x + back.c * p.speed.y, back.b * p.speed.x + back.d * p.speed.y};
    p.size *= scale;
    p.endSize *= scale;
  }
  world_ = newWorld;
}

// The seed only counts on. Its bits are mixed here, by usual constants that leave no pattern.
float Particles::random() {
  seed_ += 0x9e3779b9;
  uint32_t mixed = seed_;
  mixed = (mixed ^ mixed >> 16) * 0x21f0aaad;
  mixed = (mixed ^ mixed >> 15) * 0x735a2d97;
  mixed ^= mixed >> 15;
  return float(mixed >> 8) / float(1 << 23) - 1;
}

// Takes a quad whose longer side is 1 to where the particle flies, and makes it as large as `size`.
inline Transform Particles::placeOf(const Particle& particle, float size) const {
  Vec2 up{0, 1};
  Vec2 at = particle.at;
  const Vec2 speed = particle.speed;
  const float length = style_.along ? std::sqrt(speed.x * speed.x + speed.y * speed.y) : 0;
  if (length > 0) up = speed * (1 / length);
  if (particle.turn != 0) {
    const Vec2 turn = direction(particle.turn);
    up = {up.x * turn.x + up.y * turn.y, up.y * turn.x - up.x * turn.y};
  }
  // Particles differ in their lives, so they don't all swing the same way at a time.
  if (style_.sway != 0) at.x += style_.sway * std::sin(particle.age * 2 + particle.life * 20);
  return {up.y * size, -up.x * size, up.x * size, up.y * size, at.x, at.y};
}

void Particles::writeQuads(Vertex* out, const Transform& world, uint32_t nodeColor) {
  const Channels nodeChannels = __builtin_convertvector(std::bit_cast<Bytes>(nodeColor), Channels);
  const Rect& pixels = frame_.pixels;
  const float longerSide = std::max(pixels.width, pixels.height);
  const float width = pixels.width / longerSide;
  const float height = pixels.height / longerSide;
  const Quad quad = quadOf(*frame_.texture, pixels, {-width / 2, -height / 2, width, height});

  for (const Particle& p : flying_) {
    const float lifePassed = p.age / p.life;  // a part of it
    const float size = std::max(0.f, p.size + (p.endSize - p.size) * lifePassed);
    Channels color = p.color + (p.endColor - p.color) * lifePassed;
    color = color < 0 ? Channels{} : color;
    color = color > 1 ? Channels{1, 1, 1, 1} : color;
    const float opacity = lifePassed < style_.fadeIn ? color[3] * lifePassed / style_.fadeIn : color[3];
    color[3] = 1;  // colours are premultiplied: below, the opacity scales all four parts
    const Numbers wholeNumbers = __builtin_convertvector(color * 255, Numbers);  // as in a Color
    const Channels tint = __builtin_convertvector(wholeNumbers, Channels);
    const Bytes shownColor = __builtin_convertvector(nodeChannels * tint * opacity / 255, Bytes);
    writeCorners(out, quad, world * placeOf(p, size), std::bit_cast<uint32_t>(shownColor));
    out += 4;
  }
}
