// What tasks and the chests of the day's exploits give.
#pragma once
#include <vector>

#include "framework/table.h"
#include "game/game_power_config.h"

std::vector<RewardItem> taskRewards(Row task);    // a row of MainMissionConfig
std::vector<RewardItem> bountyRewards(Row task);  // a row of DayMissionConfig
std::vector<RewardItem> chestRewards(Row chest);  // a row of ActiveMissionRewardConfig
