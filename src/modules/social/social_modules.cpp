#include "modules/subjects.h"

void addSocialModules([[maybe_unused]] ModuleRegistry& modules) {
  // A line for each.
}
