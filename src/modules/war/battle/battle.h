// The replay of a battle: the armies march in, the rounds of the report follow one another, the loser's adviser falls.
// Whatever waits is an action on the field, so that it keeps to the speed of the battle and ends with it.
#pragma once
#include <map>

#include "modules/war/battle/battle_panel.h"
#include "modules/war/battle/puppet.h"

class RoundPlay;

class Battle : public Owner {
 public:
  Battle(BattlePanel& field, std::shared_ptr<const BattleReport> report, const Handler<void()>& onOver);
  ~Battle();

  void start();
  void skip() { end(); }
  bool isOver() const { return isOver_; }

  // The field, for the troops and the rounds.
  BattlePanel& field() { return field_; }
  Puppet* puppet(int slot) const;  // null where nobody stands
  const std::map<int, std::unique_ptr<Puppet>>& puppets() const { return puppets_; }
  void after(float seconds, const Handler<void()>& call);
  void shake();
  void onRoundOver() { startRound(); }
  void cutCampHealth(int slot, int64_t damage);  // of the camp that has this slot; a damage below 0 heals

 private:
  // The steps of the replay, one after the other.
  void addNextTroop();
  void showOpening();
  void marchIn();
  void onArrived();
  void showOpeningBuffs();
  void standReady();
  void startRound();
  void playLosersFall();
  void end();

  BattlePanel& field_;
  std::shared_ptr<const BattleReport> report_;
  Handler<void()> onOver_;
  std::map<int, std::unique_ptr<Puppet>> puppets_;
  std::unique_ptr<RoundPlay> round_;
  size_t nextTroop_ = 0;       // of the report, to be put on the field; counted from 0
  size_t marchingTroops_ = 0;  // how many are still on their way to their places
  size_t nextRound_ = 0;       // of the report, counted from 0
  bool isOver_ = false, isShaking_ = false;
  Node* sparks_;  // fly over the whole field
};
