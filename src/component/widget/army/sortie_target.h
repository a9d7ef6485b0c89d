// Whom a sortie is to fight: soldiers that no player commands. They come from the tables or from the server.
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

  // Whether the player reads how many soldiers the fight is expected to cost: those of `loss`, or as many as such
  // fights usually cost.
  bool isShowLost = true;
  std::optional<FightLoss> loss = {};
  bool allowsHeroes = true;
};
