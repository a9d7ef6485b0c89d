#include "server/world.h"

void addBanditRules(World& world);   // module 34
void addExploitRules(World& world);  // modules 53, 58
void addMapRules(World& world);      // module 8
void addPointRules(World& world);    // module 8
void addRebelRules(World& world);    // module 40
void addRoadRules(World& world);     // modules 3, 8
void addScoutRules(World& world);    // module 8
void addSeasonRules(World& world);   // module 48

void addWorldRules(World& world) {
  // One line for each file of rules.
  addBanditRules(world);
  addExploitRules(world);
  addMapRules(world);
  addPointRules(world);
  addRebelRules(world);
  addRoadRules(world);
  addScoutRules(world);
  addSeasonRules(world);
}
