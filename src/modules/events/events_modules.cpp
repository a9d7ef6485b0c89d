#include "modules/subjects.h"

void addEventsModules([[maybe_unused]] ModuleRegistry& modules) {
  // A line for each.
}
