#include "server/world.h"

void addArenaRules(World& world);        // 20
void addBattleRules(World& world);       // 5
void addBossRules(World& world);         // 32
void addCampaignRules(World& world);     // 6
void addImperialWarRules(World& world);  // 55
void addLegionWarRules(World& world);    // 33
void addLordCityWarRules(World& world);  // 36
void addSupportRules(World& world);      // 2
void addTownWarRules(World& world);      // 47

void addWarRules(World& world) {
  // A line for each.
  addArenaRules(world);
  addBattleRules(world);
  addBossRules(world);
  addCampaignRules(world);
  addImperialWarRules(world);
  addLegionWarRules(world);
  addLordCityWarRules(world);
  addSupportRules(world);
  addTownWarRules(world);
}
