// The small world behind the stand-in server: its data and its rules. The data are the files of tests/server/world/;
// the rules of a server module stand in a file of their own in the folder of their subject, tests/server/modules/.
#pragma once
#include <deque>
#include <functional>
#include <map>

#include "server/player.h"

class World {
 public:
  explicit World(const std::string& folder);

  Json data;  // each *.json under its name: data["snapshot"]["buildingInfos"]
  Player player;

  // The rule gives the answer to a command; null gives none.
  using Rule = std::function<Json(const Json& request)>;
  void on(int command, Rule rule) { rules_[command] = std::move(rule); }
  void push(int command, Json message) { pushed_.emplace_back(command, std::move(message)); }

  // The reports of fights by their id, to be seen again, and what the player's own ones wait with until he has seen them.
  struct Battle {
    Json report = {};
    std::function<void()> onSeen = {};
  };
  std::map<int64_t, Battle> battles;
  // Who answers the request of a fight (50000), by its type (game/battle_type.h): most do it with showFight().
  std::map<int, Rule> fights;

  // What the server says to a message: the answer, and behind it what the rule pushed and what has changed of the player.
  std::deque<std::pair<int, Json>> handle(int command, const Json& request);

 private:
  std::map<int, Rule> rules_;
  std::deque<std::pair<int, Json>> pushed_;
};

// By subject, in modules/army/army_rules.cpp and its like: a new file of rules gets its lines there.
void addStartRules(World& world);
void addPlayerRules(World& world);
void addCityRules(World& world);
void addArmyRules(World& world);
void addHeroesRules(World& world);
void addGearRules(World& world);
void addWorldRules(World& world);
void addWarRules(World& world);
void addSocialRules(World& world);
void addLegionRules(World& world);
void addTradeRules(World& world);
void addEventsRules(World& world);
