#include "modules/events/turntable/turning.h"

#include <cmath>
#include <memory>

#include "game/audio_manager.h"
#include "platform/core/clock.h"
#include "platform/scene/node.h"

float degreesTo(float from, float to, int rounds) {
  constexpr float fullTurn = 360;
  float rest = std::fmod(to - from, fullTurn);
  if (rounds > 0 && rest <= 0) rest += fullTurn;
  if (rounds < 0 && rest >= 0) rest -= fullTurn;
  return fullTurn * float(rounds) + rest;
}

ActionPtr turnTicking(Node& wheel, float seconds, float degrees, float sector) {
  struct Tick {
    int sector = 0;
    double time = 0;
  };
  constexpr double interval = 0.09;  // s; ticks that follow more quickly are mere noise
  float from = wheel.rotation();
  auto lastTick = std::make_shared<Tick>(Tick{int(std::floor(from / sector))});

  auto turnTo = [&wheel, sector, lastTick](float angle) {
    wheel.setRotation(angle);
    int passed = int(std::floor(angle / sector));
    bool isHeard = passed != lastTick->sector && Clock::seconds() - lastTick->time >= interval;
    lastTick->sector = passed;
    if (!isHeard) return;
    lastTick->time = Clock::seconds();
    AudioManager::playEffect("Button");
  };
  return act::ease(act::Curve::SineInOut, act::change(seconds, from, from + degrees, handler(&wheel, turnTo)));
}
