#include "modules/subjects.h"

void addSocialModules(ModuleRegistry&) {}
