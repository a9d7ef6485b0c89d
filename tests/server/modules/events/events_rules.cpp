#include "server/world.h"

void addEventsRules([[maybe_unused]] World& world) {
  // A line for each.
}
