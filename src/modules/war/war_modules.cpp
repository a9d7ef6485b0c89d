#include "modules/subjects.h"

void addWarModules(ModuleRegistry&) {}
