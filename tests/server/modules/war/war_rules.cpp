#include "server/world.h"

void addArenaRules(World& world);           // module 20
void addBattleRules(World& world);          // module 5
void addCampaignRules(World& world);        // module 6
void addEmperorCityRules(World& world);     // module 55
void addLegionWarRules(World& world);       // module 33
void addLordCityRules(World& world);        // module 36
void addPopularSupportRules(World& world);  // module 2
void addTownWarRules(World& world);         // module 47
void addWorldBossRules(World& world);       // module 32

void addWarRules(World& world) {
  // One line for each file of rules.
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
