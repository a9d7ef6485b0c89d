#include "game/proxy/army/stronger_team.h"

std::optional<double> fightOfStrongerTeam(const Team& team) {
  constexpr double clearly = 1.1;  // times as high
  Team best;
  best.withoutHeroes = team.withoutHeroes;
  best.fill(Team::Best::FIGHT);
  double bestFight = best.sums().fight;
  return bestFight > clearly * team.sums().fight ? std::optional(bestFight) : std::nullopt;
}
