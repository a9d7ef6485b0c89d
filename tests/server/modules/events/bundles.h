// Several turns at once, for a price of their own: 1, 10 or 50. Other numbers aren't sold.
#pragma once
#include <algorithm>

#include "server/player.h"

template <class Price>
[[nodiscard]] bool payFor(Player& player, int times, const std::vector<Price>& offers) {
  auto offer = std::ranges::find(offers, times, &Price::times);
  return offer != offers.end() && player.payGold(offer->gold);
}
