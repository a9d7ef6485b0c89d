// Where the player's bonuses come from (Player::sources): what he has himself. Legions, wars, seasons and activities
// add theirs beside their own rules.
#pragma once
#include "server/world.h"

// What a level of something gives.
struct Gain {
  int id = 0;  // of a science or a skill
  int attribute = 0;
  int64_t perLevel = 0;
};
inline void addLevels(Player::Bonuses& sum, std::span<const Gain> gains, int id, int64_t level) {
  for (const Gain& gain : gains)
    if (gain.id == id) sum[gain.attribute] += gain.perLevel * level;
}

bool isHonour(const Player::Boost& boost);  // comes from an honour, not from an item
// Some attributes that honours raise go by numbers of their own.
inline int raisedBy(int attribute) {
  constexpr int gathering = 80;
  return attribute == gathering ? UntoldPower::GATHERING : attribute;
}

// What the advisers in office do for the city; some places make the offices themselves worth more.
void addOffices(Player::Bonuses& sum, const Player& player, int percent = 100);

void addOwnBonuses(World& world);
