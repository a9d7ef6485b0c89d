// A team as the player arranges it: six posts of soldiers and, apart from them, the adviser who leads it. It needs no
// screen: screens with a team only draw one of these.
//
//   Team team(proxy<TeamProxy>().getTeam(SavedTeam::DEFENCE));
//   team.swap(1, 4);
//   proxy<MarchProxy>().attack(team.slots(), tile);
//
// The hero on place N of the lineup leads post N, whoever stands there: moving soldiers changes the fighting power.
#pragma once
#include <array>
#include <vector>

#include "game/proxy/army/team_slot.h"

class Team {
 public:
  static constexpr int POSTS = 6;

  Team() = default;
  explicit Team(const TeamSlots& slots) { set(slots); }
  void set(const TeamSlots& slots);     // takes over another team, its adviser too if the player has him
  void update(const TeamSlots& slots);  // takes over the same team after some have left it

  const TeamSlot& at(int post) const { return posts_.at(size_t(post) - 1); }
  void put(const TeamSlot& slot);  // fills its post; 0 men empty it
  void swap(int post, int other);
  bool isEmpty() const;     // it has no soldiers: an adviser alone is no team
  TeamSlots slots() const;  // the filled posts, then the adviser
  TeamSlots posts() const { return {posts_.begin(), posts_.end()}; }

  // For fights that no hero may join. Each post then holds fewer men: those whom the heroes command stay at home.
  bool withoutHeroes = false;

  // The adviser makes room for more men at every post. Taking him out sends them home; putting one in calls up as many
  // as are free.
  Id adviser() const;
  void changeAdviser(Id id);
  int cap() const { return capUnder(adviser_); }  // how many men a post holds

  // The best teams that the soldiers in the city can form, with the best free adviser.
  enum class Best { FIGHT, LOAD };
  void fill(Best best);

  struct Sums {
    int64_t men = 0, maxMen = 0;  // maxMen: as many as all open posts hold
    double fight = 0;
    int64_t load = 0;
    int64_t food = 0;  // what the men eat on a march
    int firstAttack = 0;
  };
  Sums sums() const;

 private:
  int capUnder(Id adviser) const;
  void cutToCap();

  std::array<TeamSlot, POSTS> posts_{{{1}, {2}, {3}, {4}, {5}, {6}}};
  Id adviser_;
  int calledUp_ = 0;  // how many men at each post came with the adviser when he was chosen
};
