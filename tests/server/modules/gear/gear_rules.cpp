#include "server/world.h"

void addEquipmentRules(World& world);

void addGearRules(World& world) {
  // A line for each.
  addEquipmentRules(world);
}
