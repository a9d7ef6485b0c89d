#include "server/world.h"

void addHeroRules(World& world);  // 30
void addPubRules(World& world);   // 45

void addHeroesRules(World& world) {
  // A line for each.
  addHeroRules(world);
  addPubRules(world);
}
