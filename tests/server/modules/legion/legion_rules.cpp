#include "server/world.h"

void addLegionDungeonRules(World& world);  // 27
void addOwnLegionRules(World& world);      // 22

void addLegionRules(World& world) {
  // A line for each.
  addLegionDungeonRules(world);
  addOwnLegionRules(world);
}
