#include "server/world.h"

void addLoginRules(World& world);

void addStartRules(World& world) {
  // One line for each file of rules.
  addLoginRules(world);
}
