#include "server/world.h"

void addBanditRules(World& world);
void addExploitRules(World& world);
void addMapRules(World& world);
void addPointRules(World& world);
void addRebelRules(World& world);
void addRoadRules(World& world);
void addScoutRules(World& world);
void addSeasonRules(World& world);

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
