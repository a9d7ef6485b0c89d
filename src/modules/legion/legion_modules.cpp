#include "modules/subjects.h"

void addLegionModules([[maybe_unused]] ModuleRegistry& modules) {
  // A line for each.
}
