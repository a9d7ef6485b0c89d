// The places of a battlefield, and what the battle's files share.
#pragma once
#include "platform/scene/geometry.h"

namespace BattleConst {

// A slot is the number of a place on the field, the camp before the post: 11 to 16 and 19 on the left, 21 to 26 and 29
// on the right.
enum BattleCamp { Left = 1, Right = 2 };
inline constexpr int adviserPost = 9;
constexpr BattleCamp campOf(int slot) { return slot < 20 ? Left : Right; }
constexpr int adviserSlot(BattleCamp camp) { return camp * 10 + adviserPost; }
constexpr bool isAdviserSlot(int slot) { return slot % 10 == adviserPost; }

// Figures and blows are drawn facing left; a scale below 0 turns them.
constexpr float facingOf(BattleCamp camp) { return camp == Left ? -1.f : 1.f; }

inline constexpr int mostFigures = 7;  // that a troop shows: no formation has more places

// Positions within a troop's place.
inline constexpr Vec2 middleOfTroop{50, 80};
inline constexpr Vec2 effectPlace{50, 50};

}  // namespace BattleConst
