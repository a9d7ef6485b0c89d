// One round: a troop closes up, strikes, and goes back to its order, with all that this does to others. The report has
// decided all of it. Nobody waits for troops that are gone.
#pragma once
#include "modules/war/battle/battle.h"
#include "modules/war/battle/fight_show.h"

class RoundPlay : public Owner {
 public:
  RoundPlay(const BattleRound& round, Battle& battle);
  void start();

 private:
  using Phase = void (RoundPlay::*)();
  void next(Phase phase);  // begins that phase after a moment's rest
  void makeReady();
  void charge();
  void strike();
  void launch();
  void flyTo(Puppet& target, const BattleTarget& blow);
  void land(const BattleTarget& blow);
  void onPartDone();
  void recover();
  void end();

  void showBuffs(const std::vector<RoleBuffs>& all);
  // Plays what a column of FightShowConfig lists. `onFormed` is called when a step has changed the troop's formation.
  void playSteps(std::string_view list, Puppet& on, const Handler<void()>& onFormed = {}, bool sounds = true);
  void playStep(const ShowStep& step, Puppet& on, const Handler<void()>& onFormed);
  void playHighGrade();
  void tintField(const ShowStep& step);

  const BattleRound& round_;
  Battle& battle_;
  Puppet* striker_;  // null if he is gone: then only his blows are shown
  FightShow show_;
  size_t parts_ = 0;  // parts of the strike that are still under way
  bool isLaunched_ = false, hasLanded_ = false;
};
