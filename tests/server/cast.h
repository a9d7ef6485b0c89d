// The people of this world and their legions: the player himself, and the others as world/cast.json and world/legions.json
// tell of them. One list of players and one of legions for every rule.
//
//   for (const Cast::Person* who : world.cast.all())
//     list.push_back(who->as({"playerId", "name", "level", "capacity"}));
#pragma once
#include <deque>
#include <initializer_list>
#include <list>

#include "framework/look_up.h"
#include "game/world_tile.h"
#include "server/player.h"

class Cast {
 public:
  Cast(const Json& people, const Json& legions, const Player& player);
  // Brings self() up to date: before each rule, and when a rule has taken the player into a legion or out of it.
  void updateSelf(const Player& player);

  struct Person;
  struct Legion {
    std::string id, name;
    const Person* leader = nullptr;
    int level = 1;
    bool isGreat = false;  // one of the four that have fought over cities from the beginning
    int joinType = 1;      // 1: anybody of the least level and capacity may join, 2: its officers decide
    int leastLevel = 0;
    int64_t leastCapacity = 0;
    std::string notice = {};
    // Members whom nobody has met yet: how many they are, and their fighting power together.
    int unmet = 0;
    int64_t unmetCapacity = 0;
  };
  struct Person {
    std::string playerId, name;
    int iconId = 0, pendantId = 1, level = 0, vipLevel = 0;
    int64_t capacity = 0;            // fighting power
    const Legion* legion = nullptr;  // null: he is in none
    // His army keeps marching between his city and this tile of the road. If both are the same, it stays at home.
    WorldTile city = {}, road = {};

    std::string legionName() const { return legion ? legion->name : ""; }
    bool isIn(const std::string& legionName) const { return legion && legion->name == legionName; }
    // The fields that a message wants, by their usual names: also legionName, legion (its name), vipLv, icon, x, y.
    Json as(std::initializer_list<const char*> fields) const;
  };

  const Person& self() const { return self_; }                  // the player as the others see him
  const std::deque<Person>& others() const { return people_; }  // his neighbours and rivals
  std::vector<const Person*> all() const;                       // the player, then the others
  // People who live far away, and are met in a legion or on a board. They can be looked at, written to, talked to and
  // visited like anybody, but stand in no ranking of all.
  const std::deque<Person>& afar() const { return afar_; }

  const Person* find(const std::string& nameOrId) const;       // anybody
  const Person* findOther(const std::string& nameOrId) const;  // anybody but the player
  const Person* at(WorldTile place) const;                     // the one whose city stands there, but not the player
  std::vector<const Person*> byPower() const;                  // others(), the strongest first

  // The legions, the great ones first. The player's own is null when he has none.
  std::list<Legion>& legions() { return legions_; }
  const std::list<Legion>& legions() const { return legions_; }
  const Legion* ownLegion() const { return self_.legion; }  // the player's; none while he is in none
  bool leadsLegion() const { return ownLegion() && ownLegion()->leader == &self_; }
  const Legion* legion(const std::string& name) const { return lookUp(legions_, name, &Legion::name); }
  const Legion* legionById(const std::string& id) const { return lookUp(legions_, id, &Legion::id); }
  Legion* legionById(const std::string& id) { return lookUp(legions_, id, &Legion::id); }
  std::vector<const Legion*> great() const;
  // Those that fight over cities and towns: the great ones and the player's own.
  std::vector<const Legion*> warring() const;
  // Members, the strongest first; othersOf() leaves out the player.
  std::vector<const Person*> membersOf(const std::string& legionName) const;
  std::vector<const Person*> othersOf(const std::string& legionName) const;
  int sizeOf(const Legion& legion) const;
  int64_t powerOf(const Legion& legion) const;

  Legion& foundLegion(const std::string& name);  // led by the player
  void dissolve(const std::string& id);
  void meetMembers(Legion& legion);  // makes up those whom nobody has met yet
  // An empty name: he is in none from now on.
  void setLegion(const std::string& playerId, const std::string& legionName);
  // Somebody whom no file tells of, at least of this level and in this legion.
  const Person& makeUp(int64_t capacity, int leastLevel, const std::string& legionName);

 private:
  const Person& addAfar(const std::string& name, int iconId, int level, int64_t capacity,
                        const std::string& legionName);

  std::list<Legion> legions_;
  std::deque<Person> people_, afar_;
  Person self_;
  WorldTile ground_{200, 60};  // the city of the last one from afar
  size_t madeUp_ = 0;          // how many names were made up
  int64_t lastFounded_ = 8'589'935'000;
};
