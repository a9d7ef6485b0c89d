#include "game/item_config.h"

#include "framework/config_data_manager.h"

int itemEffect(int itemTypeId) {
  Row item = ConfigDataManager::find(ConfigData::ItemConfig, itemTypeId);
  const auto& effect = item.cells<std::vector<int>>("effect");
  return effect.empty() || effect[0].empty() ? 0 : effect[0][0];
}
