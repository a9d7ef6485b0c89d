#include "server/world.h"

void addLoginRules(World& world);  // 1, 3, 46

void addStartRules(World& world) {
  // A line for each.
  addLoginRules(world);
}
