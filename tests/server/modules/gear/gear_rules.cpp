#include "server/world.h"

void addGearRules([[maybe_unused]] World& world) {
  // A line for each.
}
