#include "server/world.h"

void addArmyRules(World&) {}
