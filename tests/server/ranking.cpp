#include "server/ranking.h"

std::vector<Place> ranked(const World& world, const Scores& scores) {
  std::vector<Place> places;
  for (const auto& [name, score] : scores) {
    if (score <= 0) continue;
    const Cast::Person* person = world.cast.find(name);
    bool isPlayer = name == world.player.info.value("name", "");
    int64_t level = person ? person->level : isPlayer ? world.player.attr(PlayerPowerDefine::POWER_level) : 0;
    places.push_back({0, name, score, int(level)});
  }
  std::ranges::stable_sort(places, std::greater(), &Place::score);
  for (Place& place : places) place.rank = int(&place - places.data()) + 1;
  return places;
}

Place placeOf(const std::string& name, const std::vector<Place>& places) {
  auto found = std::ranges::find(places, name, &Place::name);
  return found == places.end() ? Place{-1, name} : *found;
}
