#include "server/world.h"

void addAdviserRules(World& world);  // 26
void addOrdnanceRules(World& world);

void addGearRules(World& world) {
  // A line for each.
  addAdviserRules(world);
  addOrdnanceRules(world);
}
