// Whom a sortie is to fight: soldiers that no player commands. By the tables, or as the server tells of them.
#pragma once
#include <optional>

#include "game/proxy/army/fight_loss.h"
#include "game/proxy/army/team_slot.h"

struct SortieTarget {
  int battleType = 0;     // BattleType
  int subBattleType = 0;  // the kind within that type, as in FightControlConfig
  int64_t id = 0;         // of the stage or event
  int star = 0;           // won there so far; three allow sweeps
  bool isSweep = false;

  int monsterGroup = 0;     // MonsterGroupConfig
  TeamSlots posInfos = {};  // who is left of it, of MonsterConfig; empty: all
  int64_t force = 0;        // fighting power; 0: the group's

  bool isShowLost = true;              // tells what the fight is expected to cost
  std::optional<FightLoss> loss = {};  // none: as usual for the kind of fight
  bool allowsHeroes = true;
};
