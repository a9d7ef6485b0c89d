// Commands that game masters give by a line in the world chat: "zb add 401 4012 10". Nobody else sees the line.
#pragma once
#include "server/world.h"

bool isCommand(const std::string& line);
bool obey(World& world, const std::string& line);  // false: the line makes no sense
