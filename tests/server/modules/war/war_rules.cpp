#include "server/world.h"

void addWarRules([[maybe_unused]] World& world) {
  // A line for each.
}
