#include "server/world.h"

void addBuildingRules(World& world);    // module 28
void addCityTimerRules(World& world);   // module 10, message 30000
void addInstituteRules(World& world);   // module 51
void addProductionRules(World& world);  // module 28

void addCityRules(World& world) {
  // One line for each file of rules.
  addBuildingRules(world);
  addInstituteRules(world);
  addProductionRules(world);
  addCityTimerRules(world);
}
