#include "modules/subjects.h"

void addWorldModules(ModuleRegistry&) {}
