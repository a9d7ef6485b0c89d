#include "server/world.h"

void addBuildingRules(World& world);    // 28
void addCityTimerRules(World& world);   // 10, 30000
void addInstituteRules(World& world);   // 51
void addProductionRules(World& world);  // 28

void addCityRules(World& world) {
  // A line for each.
  addBuildingRules(world);
  addInstituteRules(world);
  addProductionRules(world);
  addCityTimerRules(world);
}
