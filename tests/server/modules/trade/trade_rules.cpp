#include "server/world.h"

void addTradeRules([[maybe_unused]] World& world) {
  // A line for each.
}
