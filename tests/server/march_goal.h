// What stands on the world map, and what an army meets there.
#pragma once
#include "game/proxy/army/march_proxy.h"
#include "server/fight.h"

struct MarchGoal {
  MarchTarget type = MarchTarget::EMPTY;
  std::string name = "空地";
  int level = -1;
  int fightType = 0, fightSubtype = 0;
  Army guards = {};  // without troops there is no fight
  // Called after the fight, whoever has won. Returns what the army then takes home.
  std::function<std::vector<RewardItem>(const FightResult&)> onFought = {};
  // What the army does there when it has won or met nobody. None: it gathers at a resource point that it has taken, and
  // goes home from elsewhere.
  std::optional<March> stays = {};
  const Cast::Person* who = nullptr;  // whose city or army it is
  int richness = 0;                   // of a resource point
  int icon = 0;                       // of a city that is no player's; 0: reports show a camp
  Player::Bonuses support = {};       // what the player's army has there in addition
  int64_t leastPower = 0;             // the fighting power that a team needs to set out

  // Whether it is a resource point that nobody holds. On his own points the player meets no guards.
  bool isFreePoint() const { return type == MarchTarget::RESOURCE && !who && !guards.troops.empty(); }
};

MarchGoal goalAt(World& world, WorldTile at);

// The state of the map, world.shared.of<MapState>().
struct MapState {
  bool isWatched = false, isThroneWatched = false;  // the player looks at the map, or at the imperial cities
  // Rules for what stands there for a time: its tiles, as message 80000 tells of them, and what an army meets there.
  // False: this rule has nothing on that tile.
  std::vector<std::function<Json()>> tiles = {};
  std::vector<std::function<bool(WorldTile at, MarchGoal& goal)>> goals = {};
};
