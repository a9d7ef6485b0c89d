// The formations that the barracks have taught.
#pragma once
#include "server/player.h"

inline constexpr PlayerPart FORMATIONS{"formationInfo"};
