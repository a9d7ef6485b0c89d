// Boxes: their contents are in world/items.json, by their item or by the number that another table has for them.
#pragma once
#include "server/world.h"

void openBoxes(World& world, int box, int num = 1);
