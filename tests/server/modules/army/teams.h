// The teams that are remembered for the player.
#pragma once
#include "game/proxy/army/team_proxy.h"
#include "server/player.h"

// For each purpose the last team is kept. Who has none for it gets one without men.
void keepTeam(Player& player, SavedTeam type, const Json& slots);
Json keptTeam(Player& player, SavedTeam type);
