// The teams that are remembered for the player.
#pragma once
#include "game/proxy/army/team_proxy.h"
#include "server/player.h"

// The last team is kept for each purpose. Where there was none yet, keptTeam() returns one without men.
void keepTeam(Player& player, SavedTeam type, const Json& slots);
Json keptTeam(Player& player, SavedTeam type);
