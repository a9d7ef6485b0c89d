// Whatever may bring a hero asks first whether the hall has room for him; those in the lineup take none. When it is
// full, the player is asked whether he wants to go there and make some; `leave` then closes the screen that he comes
// from.
#pragma once
#include <vector>

#include "game/game_power_config.h"
#include "platform/core/handler.h"

bool hasHeroHallRoomOrSay(const Handler<void()>& leave = {});
bool hasRoomOrSay(const std::vector<RewardItem>& gain);  // only heroes need room
