// What game masters order by a line of the world chat: "zb add 401 4012 10". Nobody hears it.
#pragma once
#include "server/world.h"

bool isCommand(const std::string& line);
bool obey(World& world, const std::string& line);  // false: the line makes no sense
