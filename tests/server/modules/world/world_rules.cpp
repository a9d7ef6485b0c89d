#include "server/world.h"

void addBanditRules(World& world);   // 34
void addExploitRules(World& world);  // 53, 58
void addMapRules(World& world);      // 8
void addPointRules(World& world);    // 8
void addRebelRules(World& world);    // 40
void addRoadRules(World& world);     // 3, 8
void addScoutRules(World& world);    // 8
void addSeasonRules(World& world);   // 48

void addWorldRules(World& world) {
  // A line for each.
  addBanditRules(world);
  addExploitRules(world);
  addMapRules(world);
  addPointRules(world);
  addRebelRules(world);
  addRoadRules(world);
  addScoutRules(world);
  addSeasonRules(world);
}
