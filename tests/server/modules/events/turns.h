// What many activities sell: turns of a wheel, a lever, a forge.
#pragma once
#include <algorithm>

#include "server/player.h"

// Several turns at once have a price of their own: 1, 10 or 50. Other numbers aren't sold.
template <class Price>
[[nodiscard]] bool payFor(Player& player, int times, const std::vector<Price>& offers) {
  auto offer = std::ranges::find(offers, times, &Price::times);
  return offer != offers.end() && player.payGold(offer->gold);
}

struct PrizeOrder {
  size_t step = 1;
};
// What a turn brings. The prizes come in a fixed order, each `step` places after the last one: so all of them come up in
// time, and tests know which is next.
template <class Prizes>
auto& prizeOfTurn(Prizes& prizes, int turn, PrizeOrder order = {}) {
  return prizes[size_t(turn) * order.step % std::size(prizes)];
}
