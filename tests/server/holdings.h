// What a player owns besides his attributes: things that are counted, and things that are records of their own (a hero,
// an adviser, a piece of equipment), each as the client's messages hold it.
//
//   Json* hero = player.holdings.change(GamePowerConfig::Hero, id);   // null when he has none of that id
//   if (hero) (*hero)["heroPosition"] = 3;                            // the client hears of it by itself
#pragma once
#include <map>
#include <set>

#include "game/game_power_config.h"
#include "server/message_json.h"

class Holdings {
 public:
  // Kinds beside those of GamePowerConfig, for records that no reward brings: the generals who wear equipment, and the
  // posts where treasures are worn.
  static constexpr int Generals = 1, TreasurePosts = 2;

  explicit Holdings(const Json& snapshot);  // of a login
  void writeTo(Json& snapshot) const;

  // Things by kind and type. No count falls below 0. Of records, only those that nobody wears can be taken away.
  int64_t count(int kind, int typeId) const;
  void add(const RewardItem& reward);

  const std::map<int64_t, Json>& all(int kind) const;  // records by their id
  Json* change(int kind, int64_t id);                  // to be changed at once: the client hears what it is then
  Json& addRecord(int kind, Json record);              // keeps its own id, or gets a new one when it has none
  void remove(int kind, int64_t id);

  // What has changed since the last call, as the lists of a delivery (20007); empty when nothing has.
  Json takeChanges();

 private:
  struct Counts {
    std::map<int, int64_t> held;
    std::set<int> changed;
  };
  struct Records {
    std::map<int64_t, Json> held;
    std::set<int64_t> changed;
  };
  std::map<int, Counts> counts_;
  std::map<int, Records> records_;
  int64_t lastId_ = 1000;
};
