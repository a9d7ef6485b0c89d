// The camps of bandits near the player's city.
#pragma once
#include "server/player.h"

inline constexpr PlayerPart BANDIT_CAMPS{"banditDungeonInfos"};
