#include "server/world.h"

void addAdviserRules(World& world);  // 26
void addEquipDrawRules(World& world);
void addEquipmentRules(World& world);
void addOrdnanceRules(World& world);
void addTreasureRules(World& world);

void addGearRules(World& world) {
  // A line for each.
  addAdviserRules(world);
  addEquipDrawRules(world);
  addEquipmentRules(world);
  addOrdnanceRules(world);
  addTreasureRules(world);
}
