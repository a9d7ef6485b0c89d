// The small world behind the stand-in server: its data and its rules. The data are the files of tests/server/world/;
// the rules of a server module stand in a file of their own in tests/server/modules/, and in the list below.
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

  // What the server says to a message: the answer, and behind it what the rule pushed and what has changed of the player.
  std::deque<std::pair<int, Json>> handle(int command, const Json& request);

 private:
  std::map<int, Rule> rules_;
  std::deque<std::pair<int, Json>> pushed_;
};

void addLoginRules(World& world);  // 1, 3, 46
void addRoleRules(World& world);   // 2
void addBagRules(World& world);    // 8, 9, 10
void addMailRules(World& world);   // 16
void addCityRules(World& world);   // 28
void addProductionRules(World& world);
