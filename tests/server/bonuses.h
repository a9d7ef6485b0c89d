// The player's bonuses (Player::sources) from what he has himself. Those from legions, wars, seasons and activities are
// added where these have their rules.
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

// Some attributes that honours and items raise go by numbers of their own. 0: what only changes how the city looks.
inline int raisedBy(int attribute) {
  using Power = PlayerPowerDefine;
  constexpr struct {
    int first, last, raised;
  } others[] = {{80, 80, UntoldPower::GATHERING},           {301, 302, Power::POWER_damadd},
                {303, 306, Power::NOR_POWER_cityspeedrate}, {307, 308, Power::POWER_buildingBuff},
                {317, 317, Power::POWER_buildingBuff},      {309, 322, 0}};
  for (auto [first, last, raised] : others)
    if (attribute >= first && attribute <= last) return raised;
  return attribute;
}

// What the advisers in office do for the city; some places make the offices themselves worth more.
void addOffices(Player::Bonuses& sum, const Player& player, int percent = 100);

void addOwnBonuses(World& world);
