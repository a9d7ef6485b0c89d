#include "server/world.h"

void addHeroRules(World& world);  // module 30
void addPubRules(World& world);   // module 45

void addHeroesRules(World& world) {
  // One line for each file of rules.
  addHeroRules(world);
  addPubRules(world);
}
