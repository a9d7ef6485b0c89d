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
  std::optional<int64_t> gold = {};    // none if the button doesn't name it: then it isn't compared
  std::vector<RewardItem> goods = {};  // the most that it takes
  bool areGoodsNamed = false;          // by the button: only then are they compared
  int64_t numOf(const RewardItem& kind) const {
    int64_t num = 0;
    for (const RewardItem& one : goods)
      if (one.power == kind.power && one.typeid_ == kind.typeid_) num += one.num;
    return num;
  }
  bool costsAnything() const {
    return gold > 0 || (areGoodsNamed && std::ranges::any_of(goods, [](const RewardItem& one) { return one.num > 0; }));
  }
  // He agrees to a price that he has read elsewhere.
  static std::shared_ptr<const AgreedPrice> unnamed() { return std::make_shared<AgreedPrice>(); }
  // Set by scripted plays: told of each request that isn't a mere look. Cause::now() then holds the agreed price.
  // `isFirst`: no earlier one of this command is still on its way.
  static inline std::function<void(int command, bool isFirst)> onAsked;
};
