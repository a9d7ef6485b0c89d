// Saved teams stay as they are while soldiers and heroes grow, so screens that show one tell the player when there is a
// better one.
#pragma once
#include <optional>

#include "game/proxy/army/team.h"

// The fighting power of the strongest team, if it is clearly higher than this one's.
std::optional<double> fightOfStrongerTeam(const Team& team);
