#include "server/world.h"

void addWorldRules([[maybe_unused]] World& world) {
  // A line for each.
}
