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
  int level = 0;  // of a player; 0 for others
};
using Scores = std::map<std::string, int64_t>;  // by name

std::vector<Place> ranked(const World& world, const Scores& scores);
Place placeOf(const std::string& name, const std::vector<Place>& places);  // rank -1 for who has none
