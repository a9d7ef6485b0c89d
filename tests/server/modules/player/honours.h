// What a player wears for what he has done.
#pragma once
#include "server/world.h"

// Gives a title, and the head frame of the same number, for so many seconds from now.
void honour(World& world, int title, int64_t seconds);
void winPendant(World& world, int pendant);
bool leadsLegion(World& world);
