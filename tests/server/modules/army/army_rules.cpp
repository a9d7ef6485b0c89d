#include "server/world.h"

void addMarchRules(World& world);
void addTeamRules(World& world);
void addPowerRules(World& world);

void addArmyRules(World& world) {
  // One line for each file of rules.
  addMarchRules(world);
  addTeamRules(world);
  addPowerRules(world);
}
