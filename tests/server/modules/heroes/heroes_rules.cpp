#include "server/world.h"

void addHeroesRules(World&) {}
