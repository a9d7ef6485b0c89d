#include "server/world.h"

void addRechargeRules(World& world);  // modules 2, 24
void addPackRules(World& world);      // modules 38, 43

void addTradeRules(World& world) {
  // One line for each file of rules.
  addRechargeRules(world);
  addPackRules(world);
}
