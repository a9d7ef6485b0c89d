// How a troop strikes, as its row of FightShowConfig tells: what is seen and heard of it, and what flies at the enemy.
#pragma once
#include <string>
#include <vector>

#include "framework/table.h"
#include "framework/value.h"

struct ShowStep {  // ["effect", name, dx, dy, delay] and the like: how many values there are depends on the kind
  std::string kind;
  Value a = {}, b = {}, c = {}, d = {}, e = {}, f = {};
  FIELDS(kind, a, b, c, d, e, f)
};

// When a blow shows, from the moment it lands.
struct HurtTiming {
  int steps = 6;                                       // in which the number of the damage counts up
  std::vector<int> frames = {25, 30, 35, 40, 45, 50};  // when each step shows
  float deathDelay = 2, hurtDelay = 1.5f;              // seconds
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

  explicit FightShow(int skillId);   // an unknown skill shows nothing but the plainest of blows
  static void prepare(int skillId);  // loads the skill's pictures and effects before they are needed
  const std::vector<ShowStep>& steps(std::string_view list) const { return row.cells<ShowStep>(list); }
};
