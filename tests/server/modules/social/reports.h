// Turns what armies and spies have met into the reports that the player finds in his mail.
#pragma once
#include "server/march_goal.h"

struct Fought {
  enum Role { ATTACK = 1, DEFENCE };  // the player's
  Role role = ATTACK;
  WorldTile at = {};
  MarchGoal goal = {};  // whom he met there, or who attacked him
  Army attacker = {}, defender = {};
  const FightResult* result = nullptr;  // without an id if nobody stood in the way: there is no fight to watch
  std::vector<RewardItem> gains = {};   // below 0: what was lost
  int boomLost = 0;                     // prosperity that the defender's city has lost
  int64_t honour = 0;                   // won by the player, or lost below 0
  int64_t ago = 0;                      // seconds since the fight; 0: he hears of it now
};
void reportFight(World& world, const Fought& fought);
void reportGathering(World& world, WorldTile at, const RewardItem& gathered, int64_t ago = 0);
std::string reportSpying(World& world, WorldTile at, int64_t ago = 0);  // returns the mail's id

// A battle over a town, as its page shows it, and the mail of who has fought there.
struct TownBattle {
  Row town;
  std::string attackers, defenders = {};  // legions; none: the town's guards, or players without one
  std::vector<FightResult> fights = {};
  std::vector<const Cast::Person*> idle = {};  // attackers who only stood ready
  bool isTaken = false;
  int64_t ended = 0;
  Json report() const;
};

void addPastReports(World& world);  // about what happened before the first login: one of each kind
