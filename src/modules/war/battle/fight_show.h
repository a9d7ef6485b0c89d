// How a troop's strike is shown, as a row of FightShowConfig says: what is seen and heard, and what flies at the enemy.
#pragma once
#include <string>
#include <vector>

#include "framework/table.h"
#include "framework/value.h"
#include "platform/core/color.h"
#include "platform/scene/geometry.h"

// One thing that is seen or heard of a troop. What follows the kind depends on it:
//
//   ["effect", name, x, y, delay, area]                              area: what the blow of a high-grade troop covers
//   ["sound", name, delay]
//   ["formationtab", formation, time]
//   ["characterColor", -, -, red, green, blue]
//   ["backgroundColor", from, until, red, green, blue, opacity]      from and until in 1/100 s, all other times in ms
struct ShowStep {
  std::string kind;
  Value a = {}, b = {}, c = {}, d = {}, e = {}, f = {};
  FIELDS(kind, a, b, c, d, e, f)

  std::string name() const { return a.text(); }
  Vec2 offset() const { return {float(b.num()), float(c.num())}; }
  float delay() const { return float((kind == "sound" ? b : d).num()) / 1000; }  // s, as all times that follow
  int area() const { return e.as<int>(); }
  int formation() const { return a.as<int>(); }
  float formationTime() const { return float(b.num()) / 1000; }
  Color color() const { return {c.as<uint8_t>(), d.as<uint8_t>(), e.as<uint8_t>()}; }
  float tintTime() const { return float(b.num() - a.num()) / 100; }
  int opacity() const { return f.as<int>(); }
};

// When a troop's loss and its reaction are shown, counted from the moment that a blow lands. Buffs use these values,
// skills have their own.
struct HurtTiming {
  int steps = 6;                                       // how many numbers count up to the damage
  std::vector<int> frames = {25, 30, 35, 40, 45, 50};  // when each number shows, in steps of GameConfig::frequency
  float deathDelay = 2, hurtDelay = 1.5f;              // s
};

struct Bullet {
  std::string picture;
  bool isSkeleton = false;
  float speed = 1000;  // units a second
  HurtTiming timing;
};

struct FightShow {
  Row row;
  Bullet bullet;

  explicit FightShow(int skillId);   // a skill without a row shows nothing but the plainest of blows
  static void prepare(int skillId);  // loads the skill's pictures and effects before they are needed
  const std::vector<ShowStep>& steps(std::string_view column) const { return row.cells<ShowStep>(column); }
};
