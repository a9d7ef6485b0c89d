#include "server/world.h"

void addRechargeRules(World& world);
void addPackRules(World& world);

void addTradeRules(World& world) {
  // One line for each file of rules.
  addRechargeRules(world);
  addPackRules(world);
}
