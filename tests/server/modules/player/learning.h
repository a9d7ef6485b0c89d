// What the player has learnt for his soldiers.
#pragma once
#include "server/player.h"

inline constexpr PlayerPart SKILLS{"skillInfos"}, TALENTS{"talentInfo"};
