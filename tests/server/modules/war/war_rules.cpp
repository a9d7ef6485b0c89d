#include "server/world.h"

void addBattleRules(World& world);    // 5
void addCityWarRules(World& world);   // 36, 47, 55
void addCampaignRules(World& world);  // 6

void addWarRules(World& world) {
  // A line for each.
  addBattleRules(world);
  addCityWarRules(world);
  addCampaignRules(world);
}
