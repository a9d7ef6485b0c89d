#include "modules/subjects.h"

void addArmyModules(ModuleRegistry&) {}
