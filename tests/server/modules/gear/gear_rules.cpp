#include "server/world.h"

void addAdviserRules(World& world);
void addEquipDrawRules(World& world);
void addEquipmentRules(World& world);
void addOrdnanceRules(World& world);
void addTreasureRules(World& world);

void addGearRules(World& world) {
  // One line for each file of rules.
  addAdviserRules(world);
  addEquipDrawRules(world);
  addEquipmentRules(world);
  addOrdnanceRules(world);
  addTreasureRules(world);
}
