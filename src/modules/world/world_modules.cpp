#include "modules/subjects.h"

void addWorldModules([[maybe_unused]] ModuleRegistry& modules) {
  // A line for each.
}
