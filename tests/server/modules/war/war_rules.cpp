#include "server/world.h"

void addBattleRules(World& world);    // 5
void addCampaignRules(World& world);  // 6

void addWarRules(World& world) {
  addBattleRules(world);
  addCampaignRules(world);
void addWarRules([[maybe_unused]] World& world) {
  // A line for each.
}
