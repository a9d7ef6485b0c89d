#include "modules/subjects.h"

void addGearModules(ModuleRegistry&) {}
