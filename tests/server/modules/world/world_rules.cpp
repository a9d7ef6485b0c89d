#include "server/world.h"

void addWorldRules(World&) {}
