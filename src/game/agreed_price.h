// What the player agrees to pay when he presses something. It keeps other requests from using up the same goods, and
// scripted plays compare it with what the server takes.
#pragma once
#include <algorithm>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "game/game_power_config.h"

struct AgreedPrice {
  // None if the button doesn't say how much gold it costs: then the gold isn't compared.
  std::optional<int64_t> gold = {};
  // The most goods that the request may take. They are compared only if the button names them.
  std::vector<RewardItem> goods = {};
  bool areGoodsNamed = false;

  int64_t numOf(const RewardItem& kind) const {
    int64_t num = 0;
    for (const RewardItem& item : goods)
      if (item.power == kind.power && item.typeid_ == kind.typeid_) num += item.num;
    return num;
  }
  bool costsAnything() const {
    auto isTaken = [](const RewardItem& item) { return item.num > 0; };
    return gold > 0 || (areGoodsNamed && std::ranges::any_of(goods, isTaken));
  }

  // The player agrees to a price that he has read elsewhere, not on the button. Then nothing is compared.
  static std::shared_ptr<const AgreedPrice> readElsewhere() { return std::make_shared<AgreedPrice>(); }

  // Scripted plays set this function. It is told of each request that isn't a mere look, while Cause::now() holds the
  // agreed price. `isFirst`: no earlier request of this command is still on its way.
  static inline std::function<void(int command, bool isFirst)> onAsked;
};
