#include "modules/subjects.h"

void addWarModules([[maybe_unused]] ModuleRegistry& modules) {
  // A line for each.
}
