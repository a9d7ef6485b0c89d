#include "server/world.h"

void addTradeRules(World&) {}
