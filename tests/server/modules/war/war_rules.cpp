#include "server/world.h"

void addArenaRules(World& world);     // 20
void addBattleRules(World& world);    // 5
void addBossRules(World& world);      // 32
void addCityWarRules(World& world);   // 36, 47, 55
void addCampaignRules(World& world);  // 6
void addLegionWarRules(World& world); // 33
void addSupportRules(World& world);   // 2

void addWarRules(World& world) {
  // A line for each.
  addArenaRules(world);
  addBattleRules(world);
  addBossRules(world);
  addCityWarRules(world);
  addCampaignRules(world);
  addLegionWarRules(world);
  addSupportRules(world);
}
