#include "modules/subjects.h"

void addLegionModules(ModuleRegistry&) {}
