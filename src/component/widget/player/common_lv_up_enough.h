// Before an upgrade that costs more than the player has: what he lacks can be bought with gold, if the shop sells it.
#pragma once
#include <vector>

#include "game/game_power_config.h"
#include "platform/core/handler.h"

// Goes on at once when there is nothing to pay, and asks first otherwise. The question is a text with places for the
// names of what is missing, the gold, and the names again.
void CommonLvUpEnough(const std::vector<RewardItem>& missing, int question, const Handler<void()>& onGo);
