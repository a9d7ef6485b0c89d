// What the player's men, and those who lead them, count for: as his client counts it.
#pragma once
#include "game/proxy/army/army_worth.h"
#include "server/fight.h"

class OwnPower {
 public:
  explicit OwnPower(Player& player);

  int64_t ofStrongestTeam() const;                       // of all whom he has at home
  double ofTeam(const Army& army, Heroes heroes) const;  // as a sortie shows it
  int room(const Army& army) const;                      // men who find a place in it

 private:
  double ofLeaders(int adviser, int stars, Heroes heroes = Heroes::LEAD) const;
  int cap(int adviser, int stars) const;
  std::vector<int> openPosts() const;
  double soldier(int typeId) const;
  ArmyWorth::Bonus parts(int arm) const;
  ArmyWorth::Bonus institute(int type) const;
  double heroOf(int post) const;
  double treasuresOf(int post) const;
  int levelOf(int post, int part) const;

  Player& player_;
  std::map<int, int> formations_;
  std::vector<TalentInfo> talents_;
};
