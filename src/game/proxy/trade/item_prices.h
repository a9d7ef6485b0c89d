// What items cost in gold, in the item shop and wherever else gold stands in for them.
#pragma once
#include <vector>

#include "framework/table.h"
#include "game/game_power_config.h"

struct ItemPrices {
  static int64_t now(int itemId, int64_t listed);  // of some items, the world's level lowers the price of the tables
  static Row offerOf(int itemId);                  // the shop's offer of the fewest pieces; none: not for sale
  static int64_t of(const RewardItem& items);      // for all of them; 0: not for sale
  static int64_t of(const std::vector<RewardItem>& items);
  static bool areSold(const std::vector<RewardItem>& items);  // all of them

  static std::vector<RewardItem> missingOf(const std::vector<RewardItem>& costs);  // what the player lacks of them
  static std::vector<RewardItem> heldOf(std::vector<RewardItem> costs);            // and what he has
};
