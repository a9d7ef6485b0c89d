#include "server/world.h"

void addLegionRules([[maybe_unused]] World& world) {
  // A line for each.
}
