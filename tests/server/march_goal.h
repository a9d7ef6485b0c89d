// What an army meets where it goes on the world map. Rules whose armies stand there add themselves to World::goals.
#pragma once
#include "game/proxy/army/march_proxy.h"
#include "server/fight.h"

struct MarchGoal {
  MarchTarget type = MarchTarget::EMPTY;
  std::string name = "空地";
  int level = -1;
  int fightType = 0, fightSubtype = 0;
  Army guards = {};  // nobody: there is no fight
  // Called after the fight, whoever has won; what the army then takes home.
  std::function<std::vector<RewardItem>(const FightResult&)> onFought = {};
  std::optional<March> stays = {};    // as such, when it has won or nobody stood in its way
  const Cast::Person* who = nullptr;  // whose city or army it is
  int loyalty = 0;                    // of a resource point
  Player::Bonuses support = {};       // for the player's army there
  int64_t leastPower = 0;             // that a team needs to set out
};

MarchGoal goalAt(const World& world, WorldTile at);
