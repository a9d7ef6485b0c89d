// The places of a battlefield, and what the battle's files share.
#pragma once
#include "platform/scene/geometry.h"

namespace BattleConst {

enum BattleCamp { Left = 1, Right = 2 };
inline constexpr int adviserPost = 9;
constexpr BattleCamp campOf(int slot) { return slot < 20 ? Left : Right; }
constexpr int adviserOf(BattleCamp camp) { return camp * 10 + adviserPost; }
constexpr bool isAdviser(int slot) { return slot % 10 == adviserPost; }

// Figures and blows are drawn facing left; a scale below 0 turns them.
constexpr float facingOf(BattleCamp camp) { return camp == Left ? -1.f : 1.f; }

inline constexpr int mostFigures = 7;         // of a troop: formations have no more places
inline constexpr Vec2 middleOfTroop{50, 80};  // seen from the troop's slot
inline constexpr Vec2 effectPlace{50, 50};    // likewise

}  // namespace BattleConst
