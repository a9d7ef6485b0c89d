// What items cost in gold, in the item shop and wherever else gold stands in for them.
#pragma once
#include <vector>

#include "framework/table.h"
#include "game/game_power_config.h"

struct ItemPrices {
  // What an item costs now if the tables say `listed`: the world's level lowers the prices of some items.
  static int64_t now(int itemId, int64_t listed);
  // The shop's offer with the fewest pieces of an item; an empty row if it isn't for sale.
  static Row offerOf(int itemId);
  // The price of all pieces together. What isn't for sale counts as 0.
  static int64_t of(const RewardItem& items);
  static int64_t of(const std::vector<RewardItem>& items);
  static bool areSold(const std::vector<RewardItem>& items);  // whether each of them is for sale

  // What the player lacks of the costs, and how much of them he has.
  static std::vector<RewardItem> missingOf(const std::vector<RewardItem>& costs);
  static std::vector<RewardItem> heldOf(std::vector<RewardItem> costs);
};
