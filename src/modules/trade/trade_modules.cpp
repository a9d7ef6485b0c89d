#include "modules/subjects.h"

void addTradeModules([[maybe_unused]] ModuleRegistry& modules) {
  // A line for each.
}
