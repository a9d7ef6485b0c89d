#include "server/world.h"

void addArmyRules([[maybe_unused]] World& world) {
  // A line for each.
}
