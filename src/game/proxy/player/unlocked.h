// The functions that a new level opens are announced one after another. Those that the player misses because he was
// away or the link was lost are announced after his next login.
#pragma once
#include <deque>

#include "game/effect_turn.h"
#include "game/function_id.h"

// Whose level opens a row of NewFunctionOpenConfig: the role's, that of the residence (COMMAND) or of the barracks.
enum class OpensBy { ROLE_LEVEL = 1, COMMAND_LEVEL, BARRACKS_LEVEL };
inline OpensBy kindOf(Row function) { return OpensBy(function.num("type")); }

struct UnlockOpen {  // Modules::UnlockModule
  OpensBy openType{};
  int openLevel = 0;
  EffectTurn turn = {};
};

void announceUnlocked(OpensBy kind, int levelBefore, int levelNow);  // what the levels above `levelBefore` have opened
void announceMissedFunctions();
std::deque<Row> functionsToTell(const UnlockOpen& opened);  // those that the player hasn't been told of yet
void rememberAnnounced(Row function);                       // the player has been told of it
