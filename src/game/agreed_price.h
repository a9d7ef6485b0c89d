// What the player agrees to pay with a press. Scripted plays compare it with what the server takes.
#pragma once
#include <algorithm>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "game/game_power_config.h"

struct AgreedPrice {
  std::optional<int64_t> gold = {};  // none: the page tells the price in another way
  std::optional<std::vector<RewardItem>> goods = {};
  bool isPaid() const {
    return gold > 0 || (goods && std::ranges::any_of(*goods, [](const RewardItem& one) { return one.num > 0; }));
  }
  static std::shared_ptr<const AgreedPrice> toldOtherwise() { return std::make_shared<AgreedPrice>(); }
  // Set by scripted plays: called with each request of a model that isn't a mere look, while its cause is known.
  // `isFirst`: no earlier one of this command is still on its way.
  static inline std::function<void(int command, bool isFirst)> onAsked;
};
