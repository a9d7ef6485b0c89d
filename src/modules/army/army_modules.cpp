#include "modules/subjects.h"

void addArmyModules([[maybe_unused]] ModuleRegistry& modules) {
  // A line for each.
}
