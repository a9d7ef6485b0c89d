#include "modules/subjects.h"

void addGearModules([[maybe_unused]] ModuleRegistry& modules) {
  // A line for each.
}
