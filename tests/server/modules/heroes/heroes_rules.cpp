#include "server/world.h"

void addHeroRules(World& world);
void addPubRules(World& world);

void addHeroesRules(World& world) {
  // One line for each file of rules.
  addHeroRules(world);
  addPubRules(world);
}
