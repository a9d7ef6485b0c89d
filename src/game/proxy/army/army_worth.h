// What soldiers, and those who lead them, add to a team's fighting power. It is worked out from the tables and the
// arguments alone, so that a server comes to the same figures as the player (TroopPowerProxy) without his models.
#pragma once
#include <span>

#include "game/proxy/army/team_slot.h"
#include "game/proxy/army/troop_power_proxy.h"
#include "game/proxy/heroes/hero_proxy.h"
#include "game/proxy/player/talent_proxy.h"

namespace ArmyWorth {

constexpr double postFactor = 0.7;  // a post's fighting power is this part of what its men and leaders sum up to

using Bonus = std::map<int, double>;  // by the ids of SoldierDefine
using RoleAttr = std::function<double(int id)>;

// The attributes of one soldier. `formations` holds levels by the formation's number.
SoldierPowerList powersOf(Row kind, const RoleAttr& role, std::span<const Bonus> bonuses,
                          const std::map<int, int>& formations);
double fightOf(const SoldierPowerList& powers, int arm);  // the fighting power of a soldier with these attributes
double attackFactor(int arm);  // how much a point of attack is worth: some arms hit many at once
Bonus talentBonus(const std::vector<TalentInfo>& talents, Row kind);  // what the player's own talents give this kind
Bonus chancesOf(const HeroInfo& hero);  // how often his men hit, evade, strike critically and resist such strikes
// What a hero's talents give soldiers of this kind at any post of his team. Some reach only those who stand in front.
Bonus giftBonus(const HeroInfo& hero, Row kind, bool isInFront);

// What a hero, a post's treasures and an adviser add to the fighting power for each man that the post can hold.
double heroFightPerMan(const HeroInfo& hero);
double treasureFightPerMan(const std::map<int, int64_t>& treasureAttrs);
double adviserFightPerMan(int adviserType, int stars);

// Splits the soldiers into stacks as large as a post holds (`cap`), and takes the best six.
TeamSlots bestStacks(const std::map<int, int>& soldiers, int cap, const std::function<double(int typeId)>& worth);

}  // namespace ArmyWorth
