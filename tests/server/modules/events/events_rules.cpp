#include "server/world.h"

void addRedBagRules(World& world);         // 23
void addForgingRules(World& world);        // 23
void addRechargeAwardRules(World& world);  // 23
void addActivitySaleRules(World& world);   // 23, 41
void addTimetableRules(World& world);      // 31

void addEventsRules(World& world) {
  // A line for each.
  addRedBagRules(world);
  addForgingRules(world);
  addRechargeAwardRules(world);
  addActivitySaleRules(world);
  addTimetableRules(world);
}
