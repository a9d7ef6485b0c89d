// The gifts for logging in day after day.
#pragma once
#include "server/player.h"

inline constexpr PlayerPart DAILY_GIFTS{"legionrewardinfo"};  // it has nothing to do with legions
