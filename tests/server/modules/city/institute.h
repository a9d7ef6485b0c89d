// How far the military institute has brought each arm.
#pragma once
#include "server/player.h"

inline constexpr PlayerPart STUDIED_ARMS{"militaryInfo"};
