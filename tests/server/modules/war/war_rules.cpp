#include "server/world.h"

void addWarRules(World&) {}
