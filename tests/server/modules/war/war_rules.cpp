#include "server/world.h"

void addArenaRules(World& world);           // 20
void addBattleRules(World& world);          // 5
void addCampaignRules(World& world);        // 6
void addEmperorCityRules(World& world);     // 55
void addLegionWarRules(World& world);       // 33
void addLordCityRules(World& world);        // 36
void addPopularSupportRules(World& world);  // 2
void addTownWarRules(World& world);         // 47
void addWorldBossRules(World& world);       // 32

void addWarRules(World& world) {
  // A line for each.
  addArenaRules(world);
  addBattleRules(world);
  addCampaignRules(world);
  addEmperorCityRules(world);
  addLegionWarRules(world);
  addLordCityRules(world);
  addPopularSupportRules(world);
  addTownWarRules(world);
  addWorldBossRules(world);
}
