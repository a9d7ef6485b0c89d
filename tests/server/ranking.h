// The list of a contest: who has scored, the best first.
//
//   for (const Place& place : ranked(world, damage))
//     list.push_back({{"rank", place.rank}, {"name", place.name}, {"damage", place.score}});
#pragma once
#include "server/world.h"

struct Place {
  int rank = 0;
  std::string name;
  int64_t score = 0;
  int level = 0;  // a player's; 0 for a legion
};
// Of two equal scores the one that was reached first is ahead.
class Score {
 public:
  operator int64_t() const { return points_; }
  Score& operator=(int64_t points) {
    if (points != points_) turn_ = ++lastTurn_;
    points_ = points;
    return *this;
  }
  Score& operator+=(int64_t more) { return *this = points_ + more; }
  int64_t turn() const { return turn_; }  // higher, the later this score was reached

 private:
  int64_t points_ = 0, turn_ = 0;
  static inline int64_t lastTurn_ = 0;
};
using Scores = std::map<std::string, Score>;  // by the name of a player or a legion

// Moves an entry to the new name of its player or legion.
template <class T>
void renameKey(std::map<std::string, T>& byName, const std::string& from, const std::string& to) {
  auto own = byName.extract(from);
  if (!own) return;
  own.key() = to;
  byName.insert(std::move(own));
}

std::vector<Place> ranked(const World& world, const Scores& scores);
Place placeOf(const std::string& name, const std::vector<Place>& places);  // a rank of -1 for a name that has no place

// What a place wins; `ranking` is a row of CurrentRankingConfig. It comes by mail when the contest is over, unless there
// is a button for it. What the player hasn't taken until the next contest comes by mail, too.
std::vector<RewardItem> prizesOf(int ranking, int rank);
void mailPlace(World& world, const std::string& contest, int ranking, int rank);
void mailUntaken(World& world, const std::string& contest, const std::vector<RewardItem>& prizes);
