// What rewards, costs and possessions are made of: a kind, which is called "power", an id within the kind and a count.
// Tables write it as [401, 4045, 2].
#pragma once
#include <cstdint>
#include <vector>

#include "platform/core/fields.h"

struct GamePowerConfig {
  static constexpr int Item = 401;
  static constexpr int General = 402;  // a piece of generals' equipment
  static constexpr int Ordnance = 403;
  static constexpr int OrdnanceFragment = 404;
  static constexpr int Counsellor = 405;
  static constexpr int Soldier = 406;
  static constexpr int Resource = 407;  // or another attribute of the role
  static constexpr int Hero = 409;
  static constexpr int HeroTreasure = 410;
  static constexpr int HeroTreasureFragment = 411;
  static constexpr int HeroFragment = 412;
  static constexpr int LimitActivityItem = 413;

  // Only shown: conditions, and icons that bring their own name, description and colour.
  static constexpr int Command = 4060;  // the level of the residence
  static constexpr int Skill = 4061;
  static constexpr int SoldierBarrack = 4062;
  static constexpr int Building = 4063;
  static constexpr int Collection = 4064;  // a bookmarked tile without a player
  static constexpr int Other = 666;
  static constexpr int Product = 6666;
  static constexpr int Reward = 6667;
  static constexpr int CitySkill = 6668;
};

struct RewardItem {
  int power = 0, typeid_ = 0;
  int64_t num = 0;
  FIELDS(power, typeid_, num)
  bool operator==(const RewardItem&) const = default;
};

// For lists that hold a single item, as prices mostly do. If the list is empty, the item's kind is 0.
inline RewardItem firstOf(const std::vector<RewardItem>& items) { return items.empty() ? RewardItem{} : items[0]; }
