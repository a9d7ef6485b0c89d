// The player's bonuses (Player::sources) from what he has himself. Those from legions, wars, seasons and activities are
// added where these have their rules.
#pragma once
#include <span>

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

// The attribute that a boost raises: some boosts go by numbers of their own. 0: it only changes how the city looks.
inline int raisedAttribute(int boosted) {
  using Power = PlayerPowerDefine;
  constexpr struct {
    int first, last, raised;
  } ownNumbers[] = {{80, 80, UntoldPower::GATHERING},           {301, 302, Power::POWER_damadd},
                    {303, 306, Power::NOR_POWER_cityspeedrate}, {307, 308, Power::POWER_buildingBuff},
                    {317, 317, Power::POWER_buildingBuff},      {309, 322, 0}};
  for (auto [first, last, raised] : ownNumbers)
    if (boosted >= first && boosted <= last) return raised;
  return boosted;
}

// What the offices of the player's advisers do for the city, or this percent of it: places that the player holds may make
// offices worth more.
void addOffices(Player::Bonuses& sum, const Player& player, int percent = 100);

void addOwnBonuses(World& world);
