// What items cost in gold, in the item shop and wherever else gold stands in for them.
#pragma once
#include <vector>

#include "framework/table.h"
#include "game/game_power_config.h"

struct ItemPrices {
  // What an item costs now if the tables say `listedPrice`: the world's level lowers the prices of some items.
  static int64_t now(int itemId, int64_t listedPrice);
  // The shop's offer with the fewest pieces of an item; an empty row if it isn't for sale.
  static Row offerOf(int itemId);
  // The price of all pieces together. What isn't for sale counts as 0.
  static int64_t of(const RewardItem& items);
  static int64_t of(const std::vector<RewardItem>& items);
  static bool areSold(const std::vector<RewardItem>& items);  // whether each of them is for sale

  static std::vector<RewardItem> missingOf(const std::vector<RewardItem>& costs);  // what the player lacks of the costs
  static std::vector<RewardItem> heldOf(std::vector<RewardItem> costs);            // what he has of them
  static bool canPay(const std::vector<RewardItem>& costs) { return missingOf(costs).empty(); }
};
