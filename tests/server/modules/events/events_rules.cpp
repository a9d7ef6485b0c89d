#include "server/world.h"

void addEventsRules(World&) {}
