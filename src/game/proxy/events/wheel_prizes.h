// What the rows of CurrentRewardConfig win, by which the server names the prizes of wheels.
#pragma once
#include <vector>

#include "framework/config_data_manager.h"
#include "game/game_power_config.h"

inline RewardItem prizeOf(const Row& row) {
  const auto& items = row.cells<RewardItem>("item");
  return items.empty() ? RewardItem{} : items[0];
}
inline std::vector<RewardItem> prizesOf(const std::vector<int>& rows) {
  std::vector<RewardItem> prizes;
  for (int id : rows)  // the table may lack one of a newer server
    if (Row row = ConfigDataManager::find(ConfigData::CurrentRewardConfig, id)) prizes.push_back(prizeOf(row));
  return prizes;
}
