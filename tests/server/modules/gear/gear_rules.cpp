#include "server/world.h"

void addGearRules(World&) {}
