// What the player agrees to pay with a press. Scripted plays compare it with what the server takes.
#pragma once
#include <algorithm>
#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "game/game_power_config.h"
#include "platform/core/per_run.h"

struct AgreedPrice {
  std::optional<int64_t> gold = {};  // none: the page tells the price in another way
  std::optional<std::vector<RewardItem>> goods = {};
  bool isPaid() const {
    return gold > 0 || (goods && std::ranges::any_of(*goods, [](const RewardItem& one) { return one.num > 0; }));
  }
  static std::shared_ptr<const AgreedPrice> toldOtherwise() { return std::make_shared<AgreedPrice>(); }
};

// What the player has agreed to, by command: with his last request of it, and with those before that are still on their
// way. Null: what he has pressed names no price, so nothing may be taken for it.
inline PerRun<std::map<int, std::vector<std::shared_ptr<const AgreedPrice>>>> agreedPrices;
