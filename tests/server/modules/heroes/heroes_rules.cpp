#include "server/world.h"

void addHeroesRules([[maybe_unused]] World& world) {
  // A line for each.
}
