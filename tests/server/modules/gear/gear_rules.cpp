#include "server/world.h"

void addOrdnanceRules(World& world);

void addGearRules(World& world) {
  // A line for each.
  addOrdnanceRules(world);
}
