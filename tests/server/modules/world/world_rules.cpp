#include "server/world.h"

void addMapRules(World& world);    // 8
void addRoadRules(World& world);   // 3, 8
void addScoutRules(World& world);  // 8
void addSeasonRules(World& world); // 48

void addWorldRules(World& world) {
  // A line for each.
  addMapRules(world);
  addRoadRules(world);
  addScoutRules(world);
  addSeasonRules(world);
}
