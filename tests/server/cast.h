// The other players, as world/cast.json tells: one cast of rivals, friends, voters, killers and ranks for every rule.
//
//   for (const Cast::Person* rival : world.cast.byPower())
//     list.push_back(rival->as({"playerId", "name", "level", "capacity"}));
#pragma once
#include <deque>
#include <initializer_list>

#include "game/world_tile.h"
#include "server/message_json.h"

class Cast {
 public:
  explicit Cast(const Json& data);

  struct Legion {
    std::string legionId, name, leaderName;
    int level = 0;
  };
  struct Person {
    std::string playerId, name;
    int iconId = 0, pendantId = 1, level = 0, vipLevel = 0;
    int64_t capacity = 0;            // fighting power
    const Legion* legion = nullptr;  // none: he is in no legion
    WorldTile city = {}, road = {};  // road: where his army always goes and back; his own city when it stays at home

    std::string legionName() const { return legion ? legion->name : ""; }
    bool isIn(const std::string& legionName) const { return legion && legion->name == legionName; }
    // The fields that a message wants, by their usual names: also legionName, legion (its name), vipLv, icon, x, y.
    Json as(std::initializer_list<const char*> fields) const;
  };

  const std::deque<Person>& all() const { return people_; }  // the player's neighbours and rivals, as byPower()
  const std::deque<Legion>& legions() const { return legions_; }
  void renameLegion(const std::string& from, const std::string& to);
  const Person* find(const std::string& nameOrId) const;  // anybody
  const Person* at(WorldTile place) const;                // the one whose city stands there
  std::vector<const Person*> byPower() const;             // the strongest first
  std::vector<const Person*> membersOf(const std::string& legionName) const;

  // People who live far away, and are met in a legion or on a board. They can be looked at, written to, talked to and
  // visited like anybody.
  const std::deque<Person>& afar() const { return afar_; }
  const Person& meet(const std::string& name, int iconId, int level, int64_t capacity, const std::string& legionName);
  void join(const std::string& playerId, const std::string& legionName);  // an empty name: he is in none now

 private:
  const Legion* legionOf(const std::string& name);

  std::deque<Legion> legions_, smallLegions_;
  std::deque<Person> people_, afar_;
  WorldTile ground_{200, 60};  // where the next one from afar may live
};
