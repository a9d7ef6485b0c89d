#include "game/proxy/army/stronger_team.h"

std::optional<double> strongerThan(const Team& team) {
  constexpr double clearly = 1.1;
  Team best;
  best.withoutHeroes = team.withoutHeroes;
  best.fill(Team::Best::FIGHT);
  double most = best.sums().fight;
  return most > clearly * team.sums().fight ? std::optional(most) : std::nullopt;
}
