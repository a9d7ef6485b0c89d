// What items cost in gold, in the item shop and wherever else gold stands in for them.
#pragma once
#include <vector>

#include "framework/table.h"
#include "game/game_power_config.h"

struct ItemPrices {
  static int64_t now(int itemId, int64_t listed);  // the world's level lowers what the tables say of some items
  static Row offerOf(int itemId);                  // of the shop: the one with the fewest pieces; none: not for sale
  static int64_t of(const RewardItem& items);      // for all of them; 0: not for sale
  static int64_t of(const std::vector<RewardItem>& items);
  static bool areSold(const std::vector<RewardItem>& items);  // all of them

  static std::vector<RewardItem> missingOf(const std::vector<RewardItem>& costs);  // what the player lacks of them
  static std::vector<RewardItem> heldOf(std::vector<RewardItem> costs);            // and what he has
};
