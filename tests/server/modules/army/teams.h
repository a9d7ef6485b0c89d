// The teams that are remembered for the player.
#pragma once
#include "game/proxy/army/team_proxy.h"
#include "server/player.h"

void keepTeam(Player& player, SavedTeam type, const Json& slots);  // for each purpose the last team is kept
