#include "server/world.h"

void addArenaRules(World& world);
void addBattleRules(World& world);
void addCampaignRules(World& world);
void addEmperorCityRules(World& world);
void addLegionWarRules(World& world);
void addLordCityRules(World& world);
void addPopularSupportRules(World& world);
void addTownWarRules(World& world);
void addWorldBossRules(World& world);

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
