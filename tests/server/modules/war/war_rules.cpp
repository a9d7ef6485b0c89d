#include "server/world.h"

void addBattleRules(World& world);    // 5
void addCampaignRules(World& world);  // 6

void addWarRules(World& world) {
  // A line for each.
  addBattleRules(world);
  addCampaignRules(world);
}
