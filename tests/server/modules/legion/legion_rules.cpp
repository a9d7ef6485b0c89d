#include "server/world.h"

void addLegionRules(World&) {}
