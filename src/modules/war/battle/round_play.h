// One round: a troop closes up, strikes, and goes back to its formation, and its blows land on others. All of it
// follows the report. Nobody waits for troops that are gone.
#pragma once
#include "modules/war/battle/battle.h"
#include "modules/war/battle/fight_show.h"

class RoundPlay : public Owner {
 public:
  RoundPlay(const BattleRound& round, Battle& battle);
  void start();

 private:
  using Phase = void (RoundPlay::*)();
  void restBefore(Phase phase);  // begins the phase after a moment's rest
  // The phases, one after the other.
  void makeReady();
  void charge();
  void strike();
  void recover();
  void end();

  // Parts of the strike.
  void launchBlows();
  void shootAt(Puppet& target, const BattleTarget& blow);
  void landBlow(const BattleTarget& blow);
  void onPartDone();

  void showBuffs(const std::vector<RoleBuffs>& buffsOfRoles);
  // Plays what a column of FightShowConfig lists. `onFormed` is called when a step has changed the troop's formation.
  void playSteps(std::string_view column, Puppet& puppet, const Handler<void()>& onFormed = {}, bool withSounds = true);
  void playStep(const ShowStep& step, Puppet& puppet, const Handler<void()>& onFormed);
  void playHighGradeBlow();
  void tintField(const ShowStep& step);

  const BattleRound& round_;
  Battle& battle_;
  Puppet* striker_;  // null if he is gone: then only his blows are shown
  FightShow show_;
  size_t pendingParts_ = 0;  // how many parts of the strike are still under way
  bool isLaunched_ = false;
  bool hasLanded_ = false;  // at least one blow
};
