// What a team is worth and where it goes, on the style "teamFacts" of a layout. What is left empty leaves no gap.
#pragma once
#include <optional>
#include <string>

#include "game/proxy/army/fight_loss.h"

class Node;
class Team;
class Text;

struct TeamFacts {
  int64_t fight = 0;  // fighting power
  int64_t men = 0, maxMen = 0;
  int firstAttack = 0;
  std::string target = {};
  std::optional<int64_t> load = {};
  // The seconds that its way takes. For a team that has a `state`, those that are left.
  std::optional<int64_t> time = {};
  std::optional<int64_t> food = {};  // what its way costs
  bool isFed = true;                 // the player has that much food
  std::string state = {};            // of a team on its way
  std::optional<FightLoss> loss = {};

  void write(Node& place) const;
};

// Shows beside a team what the strongest one would be worth, if that is clearly more. Hidden while the player can't
// have that one set up.
void showStronger(Text& place, const Team& team, bool canBeSet);
