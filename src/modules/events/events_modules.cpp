#include "modules/subjects.h"

void addEventsModules(ModuleRegistry&) {}
