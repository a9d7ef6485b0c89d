#include "server/world.h"

void addMailRules(World& world);  // 16

void addSocialRules(World& world) {
  // A line for each.
  addMailRules(world);
}
