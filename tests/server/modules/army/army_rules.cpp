#include "server/world.h"

void addMarchRules(World& world);  // module 8
void addTeamRules(World& world);   // modules 4, 7
void addPowerRules(World& world);

void addArmyRules(World& world) {
  // One line for each file of rules.
  addMarchRules(world);
  addTeamRules(world);
  addPowerRules(world);
}
