// Many small pictures that fly on their own: sparks, rain, petals, smoke. What they do stands in "particle/NAME.plist",
// one thing a line (particles.cpp lists them), or is said in code:
//
//   picture  images/effect/spark add     # "add": brightens what lies beneath
//   rate     20                          # a second; "burst 20" sends them off together
//   life     1.2 +-0.4                   # seconds; each particle's number may differ by that much
//   angle    90 +-20                     # 0 is right, 90 up
//   speed    60 +-30
//   size     10 +-4 to 2                 # from birth to end
//   color    #ffd070 to #ff4010
#pragma once
#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "platform/scene/channels.h"
#include "platform/scene/node.h"
#include "platform/scene/texture.h"

// A number that differs from particle to particle, by `deviation` at most.
struct Varied {
  float value = 0, deviation = 0;
};
using VariedColor = std::array<Varied, 4>;  // red, green, blue, opacity, from 0 to 1

struct ParticleStyle {
  std::string picture;
  Blend blend = Blend::Normal;
  float rate = 0;
  int burst = 0;
  float duration = 0;  // s during which particles are sent off; 0: for ever
  float delay = 0;     // s before the first one
  float ahead = 0;     // s for which particles have flown already when they are first seen
  Vec2 area;           // particles start up to this far from the middle
  Varied life{1}, angle, speed;
  Vec2 gravity;
  float drag = 0;                // part of the speed that is lost in a second
  float sway = 0;                // how far they swing to the sides
  Varied size{16}, endSize{16};  // of the longer side
  Varied turn, spin;             // clockwise: degrees at the start, and degrees a second
  bool along = false;            // their upper end points the way they fly
  VariedColor color{{{1}, {1}, {1}, {1}}}, endColor{{{1}, {1}, {1}, {0}}};
  float fadeIn = 0.1f;  // the part of its life in which a particle appears

  // A missing file and what makes no sense in it are faults.
  static const ParticleStyle& named(std::string_view name);
};

class Particles : public Node {
 public:
  static constexpr size_t most = 600;  // particles of one node at a time

  Particles() = default;
  explicit Particles(std::string_view name) { load(name); }
  explicit Particles(const ParticleStyle& style) { setStyle(style); }
  void load(std::string_view name) { setStyle(ParticleStyle::named(name)); }
  void setStyle(const ParticleStyle& style);  // starts anew
  // On: particles on their way stay where they are on the screen when the node moves.
  void setFree(bool on) { isFree_ = on; }
  void setAdditive(bool on) { setBlend(on ? Blend::Additive : Blend::Normal); }
  size_t count() const { return flying_.size(); }

 protected:
  Particles(const Particles&) = default;
  std::shared_ptr<Node> copyWithoutChildren() const override;
  void onEnter() override;
  void update(float seconds) override;
  void writeQuads(Vertex* out, const Transform& world, uint32_t color) override;

 private:
  struct Particle {
    Vec2 at, speed;
    float age, life, size, endSize, turn, spin;
    Channels color, endColor;
  };
  void step(float seconds);
  void sendParticle();
  void keepPlacesOnScreen();
  float random();  // -1 to 1
  float pick(const Varied& varied) { return varied.value + varied.deviation * random(); }
  Transform placeOf(const Particle& particle, float size) const;

  ParticleStyle style_;
  Frame frame_;
  std::vector<Particle> flying_;
  Transform world_;   // the node's world transform when free particles were last placed
  float passed_ = 0;  // s since the first particle was due; below 0 it is still to come
  float due_ = 0;     // how many particles are to be sent off; a part of one is kept for later
  uint32_t seed_ = 1;
  size_t mostFlying_ = 0;  // at a time
  bool isFree_ = false, hasBegun_ = false;
};
