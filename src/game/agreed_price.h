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
  std::optional<int64_t> gold = {};  // none: the page has told him in another way
  std::optional<std::vector<RewardItem>> goods = {};
  bool isPaid() const {
    return gold > 0 || (goods && std::ranges::any_of(*goods, [](const RewardItem& one) { return one.num > 0; }));
  }
  static std::shared_ptr<const AgreedPrice> toldOtherwise() { return std::make_shared<AgreedPrice>(); }
};

// By command, with the player's last request of each and those before it that are still on their way; none: he has pressed
// what tells no price, and it may cost nothing.
inline PerRun<std::map<int, std::vector<std::shared_ptr<const AgreedPrice>>>> agreedPrices;
