// The season, and the world's level.
#pragma once
#include "server/player.h"

inline constexpr PlayerPart WORLD_AGE{"worldGlobalInfo"};
