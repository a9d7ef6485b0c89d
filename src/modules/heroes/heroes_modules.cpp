#include "modules/subjects.h"

void addHeroesModules(ModuleRegistry&) {}
