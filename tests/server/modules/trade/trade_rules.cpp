#include "server/world.h"

void addRechargeRules(World& world);  // 2, 24
void addPackRules(World& world);      // 38, 43

void addTradeRules(World& world) {
  // A line for each.
  addRechargeRules(world);
  addPackRules(world);
}
