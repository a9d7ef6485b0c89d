// Whom a sortie is to fight: soldiers that no player commands. The tables know them, or the server tells of them.
#pragma once
#include <optional>

#include "game/proxy/army/fight_loss.h"
#include "game/proxy/army/team_slot.h"

struct SortieTarget {
  int battleType = 0;     // BattleType
  int subBattleType = 0;  // the kind within that type, as in FightControlConfig
  int64_t id = 0;         // the stage's or event's
  int star = 0;           // stars won there so far; three allow sweeps
  bool isSweep = false;

  int monsterGroup = 0;  // of MonsterGroupConfig
  // Who is left of the group, and their fighting power. Empty and 0 stand for the whole group.
  TeamSlots posInfos = {};
  int64_t force = 0;

  // Whether the player is told what the fight is expected to cost. Without a `loss` that is what such fights usually do.
  bool isShowLost = true;
  std::optional<FightLoss> loss = {};
  bool allowsHeroes = true;
};
