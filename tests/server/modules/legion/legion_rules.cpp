#include "server/world.h"

void addMemberRules(World& world);  // 22

void addLegionRules(World& world) {
  // A line for each.
  addMemberRules(world);
}
