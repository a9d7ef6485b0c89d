#include "server/world.h"

void addArenaRules(World& world);     // 20
void addBattleRules(World& world);    // 5
void addCampaignRules(World& world);  // 6
void addSupportRules(World& world);   // 2

void addWarRules(World& world) {
  // A line for each.
  addArenaRules(world);
  addBattleRules(world);
  addCampaignRules(world);
  addSupportRules(world);
}
