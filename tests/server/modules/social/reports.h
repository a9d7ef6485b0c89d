// Turns what armies and spies have met into the reports that the player finds in his mail.
#pragma once
#include "server/march_goal.h"

struct Fought {
  enum Role { ATTACK = 1, DEFENCE };  // of the player
  Role role = ATTACK;
  WorldTile at = {};
  MarchGoal goal = {};  // whom he met there, or who came
  Army attacker = {}, defender = {};
  const FightResult* result = nullptr;  // none: nobody stood in the way
  std::vector<RewardItem> gains = {};   // what was lost is below 0
  int boomLost = 0;                     // prosperity of the defender's city
  int64_t honour = 0;                   // of the player's: won, or below 0
  int64_t ago = 0;                      // seconds; 0: he hears of it now
};
void reportFight(World& world, const Fought& fought);
void reportGathering(World& world, WorldTile at, const RewardItem& gathered, int64_t ago = 0);
std::string reportSpying(World& world, WorldTile at, int64_t ago = 0);  // which mail it is

void fightBefore(World& world);  // what has happened while the player was away: one of each kind
