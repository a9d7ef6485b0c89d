#include "modules/subjects.h"

void addHeroesModules([[maybe_unused]] ModuleRegistry& modules) {
  // A line for each.
}
