#include "modules/subjects.h"

void addTradeModules(ModuleRegistry&) {}
