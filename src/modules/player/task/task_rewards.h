// What tasks and the chests of the day's exploits give.
#pragma once
#include <vector>

#include "framework/table.h"
#include "game/game_power_config.h"

std::vector<RewardItem> taskRewards(Row task);    // of MainMissionConfig
std::vector<RewardItem> chestRewards(Row chest);  // of ActiveMissionRewardConfig
