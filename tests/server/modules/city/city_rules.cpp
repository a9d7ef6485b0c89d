#include "server/world.h"

void addBuildingRules(World& world);
void addCityTimerRules(World& world);
void addInstituteRules(World& world);
void addProductionRules(World& world);

void addCityRules(World& world) {
  // One line for each file of rules.
  addBuildingRules(world);
  addInstituteRules(world);
  addProductionRules(world);
  addCityTimerRules(world);
}
