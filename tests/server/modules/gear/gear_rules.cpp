#include "server/world.h"

void addEquipDrawRules(World& world);
void addEquipmentRules(World& world);
void addOrdnanceRules(World& world);

void addGearRules(World& world) {
  // A line for each.
  addEquipDrawRules(world);
  addEquipmentRules(world);
  addOrdnanceRules(world);
}
