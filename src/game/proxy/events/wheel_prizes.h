// The prizes of wheels, which the server names by their rows of CurrentRewardConfig.
#pragma once
#include <vector>

#include "framework/config_data_manager.h"
#include "game/game_power_config.h"

inline RewardItem prizeOf(const Row& row) { return firstOf(row.cells<RewardItem>("item")); }

inline std::vector<RewardItem> prizesOf(const std::vector<int>& rowIds) {
  std::vector<RewardItem> prizes;
  for (int id : rowIds)  // the table may lack a prize of a newer server
    if (Row row = ConfigDataManager::find(ConfigData::CurrentRewardConfig, id)) prizes.push_back(prizeOf(row));
  return prizes;
}
