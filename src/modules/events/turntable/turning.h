// How far a wheel turns that stops at an angle after so many rounds, clockwise or (below 0) the other way.
#pragma once
#include <cmath>

inline float turningTo(float from, float to, int rounds) {
  constexpr float whole = 360;
  float rest = std::fmod(to - from, whole);
  if (rounds > 0 && rest < 0) rest += whole;
  if (rounds < 0 && rest > 0) rest -= whole;
  return whole * float(rounds) + rest;
}
