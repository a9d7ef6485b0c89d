// Turns what armies and spies have met into the reports that the player finds in his mail.
#pragma once
#include "game/proxy/social/mail_report.h"
#include "server/march_goal.h"

// A fight of the player's on the map, or over his city.
struct Fought {
  using enum MailReportInfos::Kind;
  MailReportInfos::Kind role = ATTACK;  // the player's
  WorldTile at = {};
  MarchGoal goal = {};  // whom he met there, or who attacked him
  Army attacker = {}, defender = {};
  // Must be set. Its id is 0 if nobody stood in the way: then the report offers no fight to watch.
  const FightResult* result = nullptr;
  std::vector<RewardItem> gains = {};  // the player's; below 0: losses
  int boomLost = 0;                    // prosperity that the defender's city has lost
  int64_t honour = 0;                  // what the player has won of it; below 0: lost
  int64_t ago = 0;                     // seconds since the fight; 0: he hears of it now
};
void reportFight(World& world, const Fought& fought);
void reportGathering(World& world, WorldTile at, const RewardItem& gathered, int64_t ago = 0);
std::string reportSpying(World& world, WorldTile at, int64_t ago = 0);  // returns the mail's id

// A battle over a town, as its page shows it, and the mail of who has fought there.
struct TownBattle {
  Row town;
  // The names of two legions. Empty: the town's own guards defend it, or the attackers are in no legion.
  std::string attackers, defenders = {};
  std::vector<FightResult> fights = {};
  std::vector<const Cast::Person*> idle = {};  // attackers who only stood ready
  bool isTaken = false;
  int64_t ended = 0;
  Json report() const;
};

// Sends one report of each kind, about what happened before the first login.
void addPastReports(World& world);
