// What share of the men a fight is expected to cost. They are lost, or wounded and can be healed.
//
//   FightLoss loss = FightLoss::of(BattleType::world, subType);
//   lossTxt.setText(loss.text());                                   // 12.5%
#pragma once
#include <string>

struct FightLoss {
  double percent = 0;
  bool areWounded = false;

  static FightLoss of(int fightType, int subType = 0);
  // By two columns of a table, in 1/10000: men who are lost, or else men who can be healed. `change`: percent that the
  // world map adds to the lost ones.
  static FightLoss ofColumns(int lostShow, int repairShow, double change = 0);
  std::string label() const;
  std::string text() const;
};
