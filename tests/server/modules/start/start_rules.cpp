#include "server/world.h"

void addLoginRules(World& world);  // modules 1, 3, 46

void addStartRules(World& world) {
  // One line for each file of rules.
  addLoginRules(world);
}
