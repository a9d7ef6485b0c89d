// The fighting power of the player's men and of those who lead them, counted as his client does it.
#pragma once
#include "game/proxy/army/army_worth.h"
#include "server/fight.h"

class OwnPower {
 public:
  explicit OwnPower(Player& player);

  int64_t ofStrongestTeam() const;                       // of all the men whom he has at home
  double ofTeam(const Army& army, Heroes heroes) const;  // the power that a sortie shows
  int room(const Army& army) const;                      // the most men that the army can have
  int64_t load(int typeId) const;                        // what one man carries
  SoldierPowerList powers(int typeId, const ArmyWorth::Bonus& more = {}) const;

  // Adds to an army of the player's men what he, its heroes and its adviser do for it.
  void lead(Army& army, Heroes heroes) const;

 private:
  double ofLeaders(int adviser, int stars, Heroes heroes = Heroes::LEAD) const;
  double ofSoldier(int typeId, const ArmyWorth::Bonus& more = {}) const;
  int cap(int adviser, int stars) const;  // the most men that one post can have
  std::vector<int> openPosts() const;
  // What the men of an arm have from ordnance and from the institute, and those of a post from their general.
  ArmyWorth::Bonus parts(int arm) const;
  ArmyWorth::Bonus institute(int arm) const;
  ArmyWorth::Bonus equipment(int post) const;
  HeroInfo heroOf(int post) const;  // an id of 0: nobody leads this post
  struct Treasures {
    std::map<int, int64_t> shown = {};      // what the shown fighting power counts
    std::map<int, int64_t> fromSlots = {};  // what the slots' levels add to purified attributes, which it leaves out
  };
  Treasures treasuresOf(int post) const;
  void equip(Troop& troop, Heroes heroes) const;
  void readWarBook(Army& army) const;
  int vanguard() const;
  int slotLevel(int post, int part) const;  // of the slot for that kind of treasure

  Player& player_;
  std::map<int, int> formations_;
  std::vector<TalentInfo> talents_;
};
