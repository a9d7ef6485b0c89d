#include "server/world.h"

void addAdviserRules(World& world);  // 26

void addGearRules([[maybe_unused]] World& world) {
  // A line for each.
  addAdviserRules(world);
}
