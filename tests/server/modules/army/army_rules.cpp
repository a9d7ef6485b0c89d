#include "server/world.h"

void addMarchRules(World& world);  // 8
void addTeamRules(World& world);   // 4, 7
void addPowerRules(World& world);

void addArmyRules(World& world) {
  // A line for each.
  addMarchRules(world);
  addTeamRules(world);
  addPowerRules(world);
}
